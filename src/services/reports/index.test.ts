/*
 * Checks the search for the group and its regions, the rate of schedule nodes, and report tables
 * without data. Each test sets its response with `answer`, and every request until the next call
 * gets that same content.
 */
import { expect, it } from 'vitest'
import { http } from '@/app/request'
import { getGroupAndRegions, ScheduleGetScheduleCount, NO_PARENT_ID } from '.'
import { getProblemReportByRegion } from './checkProblems'
import { getPileReportByRegion } from './piles'

function answer(PostContent: unknown) {
  http.defaults.adapter = (config) =>
    Promise.resolve({
      config,
      data: { State: 1, Msg: '', PostContent },
      status: 200,
      statusText: '',
      headers: {},
    })
}

/**
 * `created` is a rank that becomes a month, 1 being April, so it must not exceed 9.
 */
const row = (id: string, parentid: string, created: number, fields = {}) => ({
  id,
  name: id,
  parentid,
  createtime: `2025/${created + 3}/1 08:00:00`,
  iscompany: true,
  ...fields,
})

// The office stands before its region, and the row with an unknown parent is the newest, so
// neither position nor age may decide which one is the group. Of the regions, 华东 is newer than 西南
// and comes first.
it('finds the group and its regions in use, whatever the order of the rows', async () => {
  answer([
    row('锦城里项目部', '西南', 1, { iscompany: false }),
    row('西南', '集团', 2),
    row('孤儿', '不在', 9),
    row('集团', NO_PARENT_ID, 4),
    row('华东', '集团', 3),
    row('华北（禁用）', '集团', 5),
    row('撤销', '集团', 6, { isdeleted: true }),
    row('总部食堂', '集团', 7, { iscompany: false }),
  ])
  const { group, regions } = await getGroupAndRegions()
  expect([group.id, ...regions.map(({ id }) => id)]).toEqual(['集团', '华东', '西南'])
})

// `ACount` is the whole: 1 of 8 is 12.5 percent and rounds up to 13, and 0 of 0 gives 0.
it.each([
  [3, 2, 67],
  [0, 0, 0],
  [8, 1, 13],
])('of %d nodes %d on time are %d%%', async (ACount, BCount, Count) => {
  answer({ ACount, BCount, CCount: 4 })
  expect(await ScheduleGetScheduleCount({ RegionOrgID: null })).toEqual({ Count, CCount: 4 })
})

it.each([
  ['problems', getProblemReportByRegion],
  ['piles', getPileReportByRegion],
])('a table of %s has no rows where the server sends none', async (_, ask) => {
  // The summary request gets null as well and passes it on, while missing rows become an empty
  // list.
  answer(null)
  expect(await ask({ StartTime: '', EndTime: '' })).toEqual({ summary: null, rows: [] })
})
