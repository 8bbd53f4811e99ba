/*
 * Runs the report requests against a replaced HTTP adapter and compares the trees, monthly charts
 * and percentages that come out. A test with requests first calls `answer`, which sets the rows of
 * the next responses; the adapter then stays in place until the next call. The clock stands at 15
 * January 2027, so that the last months are those of 2026. The percentage functions at the end
 * need no request.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { http } from '@/app/request'
import { NO_ID } from '@/utils/noId'
import {
  GetMeasureGroupProjectCount,
  GetMonMeasureTendencyCount,
  GetMonProcessAcceptanceTimelyPassRate,
  GetProcessAcceptanceTimelyPassRate,
  percentText,
  shortPercentageOf,
  roundedPercent,
} from '.'

/**
 * The last path segments of the URLs requested since the latest call of `answer`.
 */
const asked: string[] = []

function answer(PostContent: unknown) {
  asked.length = 0
  http.defaults.adapter = (config) => {
    asked.push(config.url!.split('/').at(-1)!)
    return Promise.resolve({
      config,
      data: { State: 1, Msg: '', PostContent },
      status: 200,
      statusText: '',
      headers: {},
    })
  }
}

// Fakes only `Date`. Timers stay real, so that nothing a request waits for can hang.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-15T12:00:00'), toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
})

const project = (ProID: string, parent: string, ACount: number, BCount?: number) => ({
  ProID,
  ProName: ProID,
  ParentProjectID: parent,
  ParentProjectName: `${parent}城`,
  ACount,
  BCount,
})

// The rows form the groups P (A, P, C) and Q (B), and both levels are then reversed. The rate is
// the share without `BCount`: A has (200 - 9) / 200 = 95.50, and the parent P has (300 - 9) / 300
// = 97 from the sums. C has no `BCount`, which counts as 0.
it('projects are listed below their parents, the last first; a project can be its own parent', async () => {
  answer([project('A', 'P', 200, 9), project('P', 'P', 0, 0), project('B', 'Q', 0, 0), project('C', 'P', 100)])
  const roots = await GetMeasureGroupProjectCount({ AreaOrgID: 'east' }, true)
  expect(asked).toEqual(['GetOrgMeasureGroupProjectCount'])
  expect(
    roots.map(({ title, expand, obj, children }) => [
      title,
      expand,
      obj.ACount,
      obj.rate,
      children.map((child) => `${child.title} ${child.obj.rate}`),
    ]),
  ).toEqual([
    ['Q城', true, 0, 0, ['B 0.00']],
    ['P城', true, 300, 97, ['C 100.00', 'P 0.00', 'A 95.50']],
  ])
})

// `NO_ID` and null both mean that there is no parent. The two rows must not end up below one
// shared node.
it('projects without a parent are each listed below their own name', async () => {
  answer([project('A', NO_ID, 100), { ...project('B', '', 200), ParentProjectID: null }])
  const roots = await GetMeasureGroupProjectCount({ AreaOrgID: 'east' })
  expect(roots.map(({ title, obj }) => [title, obj.ACount])).toEqual([
    ['B', 200],
    ['A', 100],
  ])
})

// 113 of 200 gives 56.50 for the parent, where the mean of the two rows would be 28.25. A row may
// lack `CCount` if its counts are 0, but with 1 of 2 the request must fail.
it('the acceptance rate of a parent comes from the sums of its projects', async () => {
  const row = (ID: string, ACount: number, BCount: number, CCount: number) => ({
    ID,
    Name: ID,
    PID: 'P',
    PName: 'P',
    ACount,
    BCount,
    CCount,
  })
  answer([row('A', 113, 200, 56.5), { ...row('B', 0, 0, 0), CCount: undefined }])
  const [root] = (await GetProcessAcceptanceTimelyPassRate({ AreaOrgID: 'east' }))!
  expect([root!.obj.CCount, root!.children.map(({ obj }) => obj.CCount)]).toEqual(['56.50', ['0.00', '56.50']])
  answer([{ ...row('A', 1, 2, 50), CCount: undefined }])
  await expect(GetProcessAcceptanceTimelyPassRate({ AreaOrgID: 'east' })).rejects.toThrow()
})

// 12,300 becomes "1.23" in units of 10,000, and 1845 of them leave 85 percent. In August, 3 rounds
// to "0.00" and 2 of 3 remain. July has a row without counts and so shows "0.00", while a month
// without a row keeps the number 0.
it('monthly values end with the last month, and leave out other months and months such as "09"', async () => {
  const month = (Date: string, ACount: number, BCount: number) => ({ Date, ACount, BCount })
  answer([
    month('2026-12', 12_300, 1845),
    month('2026-09', 5, 5),
    month('2026-1', 5, 5),
    month('2026-8', 3, 1),
    { Date: '2026-7' },
  ])
  expect(await GetMonMeasureTendencyCount({}, 6)).toEqual({
    monthList: ['7', '8', '9', '10', '11', '12'],
    dataList: ['0.00', '0.00', 0, 0, 0, '1.23'],
    percentList: [0, '66.67', 0, 0, 0, 85],
    maxNumber: 1.23,
  })
  answer([
    { Name: '2026-7', BCount: 23, CCount: 87.333 },
    { Name: '2026-8', BCount: 4, CCount: null },
    { Name: '2026-9' },
  ])
  expect(await GetMonProcessAcceptanceTimelyPassRate({}, 12)).toMatchObject({
    percentList: [0, 0, 0, 0, 0, 0, '87.33', 0, 0, 0, 0, 0],
    maxNumber: 23,
  })
})

// 57 / 100 * 100 is slightly below 57 in floating point, so totals must be tidied before their
// decimals are counted. The text "0" is truthy, so the last case checks that a whole of "0"
// doesn't lead to NaN.
it.each([
  [113, 200, '56.50', 56.5, 57],
  [4264, 4321, '98.68', '98.68', 99],
  [7, 8, '87.50', 87.5, 88],
  [57, 100, '57.00', 57, 57],
  [2, 3, '66.67', '66.67', 67],
  [0, 0, '0.00', 0, 0],
  [16, 17, '94.12', '94.12', 94],
  ['0' as never, '0' as never, '0.00', 0, 0],
])('%d of %d in percent: "%s" in a row, %j in a total, or rounded %d', (part, whole, row, total, rounded) => {
  expect([percentText(part, whole), shortPercentageOf(part, whole), roundedPercent(part, whole)]).toEqual([
    row,
    total,
    rounded,
  ])
})
