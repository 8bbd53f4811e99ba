/*
 * Checks the rules, labels and texts of plan nodes: time texts against a fixed clock, the on-time
 * rate, whose turn it is to act, and the labels of recordings. The tests before the last one call
 * pure functions with plain values. The last one goes through the services with the HTTP adapter
 * replaced, so it also covers the conversion of the server's fields before the rules see them.
 */
import { expect, test } from 'vitest'
import { http } from '@/app/request'
import { GetScheduleItemList, GetSingleScheduleItemDetails } from '.'
import type { PlanNode } from './records'
import { canExamine, canReport, countPlanNodesByPunctuality, type NodePunctuality } from './rules'
import { planNodeRecordingLabel } from './states'
import { planNodeName, planNodeWithTimeText } from './texts'

/**
 * Fixed, so that the distances below don't depend on the day of the run.
 */
const now = new Date('2026-03-10T12:00:00')
const node = (fields: Partial<PlanNode>) =>
  planNodeWithTimeText({ Status: 1, ActualCompleteTime: null, ...fields } as PlanNode, now)

// The cases sit on the borders. Exactly 7 days left is not less than a week, so the look is empty;
// one minute less gives 'surplus'. A node due right now isn't overdue yet, but one completed
// exactly at its planned time already counts as delayed. A completion date in year 1 is treated
// like a missing one.
test.each([
  [{ CompleteTime: '2026-03-17 12:00:00' }, '剩余7天', ''],
  [{ CompleteTime: '2026/03/17 11:59:00' }, '剩余6天23小时', 'surplus'],
  [{ CompleteTime: '2026-03-10 12:00:00' }, '剩余不到1分钟', 'surplus'],
  [{ CompleteTime: '2026-03-10 11:59:00' }, '超时1分钟', 'exceed'],
  [
    { Status: 2, CompleteTime: '2026-03-05 18:00:00', ActualCompleteTime: '2026-03-05 18:00:00' },
    '实际完成2026-03-05 延期不到1分钟',
    '',
  ],
  [
    { Status: 2, CompleteTime: '2026-03-05 00:00:00', ActualCompleteTime: '2026-03-05 00:00:00' },
    '实际完成2026-03-05 延期不到1分钟',
    '',
  ],
  [
    { Status: 2, CompleteTime: '2026-03-05 18:00:00', ActualCompleteTime: '2026-03-04 18:00:00' },
    '实际完成2026-03-04 提前1天',
    '',
  ],
  [{ Status: 2, CompleteTime: '2026-03-05 18:00:00' }, '实际完成', ''],
  [{ Status: 2, CompleteTime: '2026-03-05 18:00:00', ActualCompleteTime: '0001/01/01 00:00:00' }, '实际完成', ''],
])('a node with %o has the time text "%s"', (fields, timeText, look) => {
  expect(node(fields)).toMatchObject({
    timeText,
    class: look,
    CompleteTime: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) as string,
  })
})

test.each([null, '', '待定'])('a node with the unreadable planned date "%s" has no time text', (CompleteTime) => {
  expect(node({ CompleteTime: CompleteTime! })).toMatchObject({ timeText: '', class: '', CompleteTime: '' })
})

// The plan has 7 completed nodes and 1 overdue node, so 8 are judged and 5 of them are on time:
// 62.5 rounds to 63. One more early node gives 6 of 9, or 67. With nothing judged, the rate is 0
// instead of NaN.
test('the on-time rate of a plan counts only completed and overdue nodes', () => {
  const of = (count: number, kind: NodePunctuality) => Array<NodePunctuality>(count).fill(kind)
  const plan = [...of(5, 'early'), ...of(2, 'delayed'), ...of(1, 'overdue'), ...of(2, 'soon')]
  expect(countPlanNodesByPunctuality([...plan, 'ahead'])).toMatchObject({ count: 11, done: 7, late: 3, rate: 63 })
  expect(countPlanNodesByPunctuality([...plan, 'early'])).toMatchObject({ count: 11, done: 8, late: 3, rate: 67 })
  expect(countPlanNodesByPunctuality(['ahead'])).toMatchObject({ judged: 0, rate: 0 })
})

test.each([
  [8, true, false],
  [2, true, false],
  [1, false, true],
  [4, false, false],
  [5, false, false],
])('node in state %i: principal may report %s, reviewer may decide %s', (AuditStatus, reports, examines) => {
  const judged = { AuditStatus, PrincipalID: 'p', ReviewerID: 'r' }
  expect([canReport(judged, 'p'), canReport(judged, 'r')]).toEqual([reports, false])
  expect([canExamine(judged, 'r'), canExamine(judged, 'p')]).toEqual([examines, false])
})

// States 0, 1 and 8 take their label from the type, so type 3 finds none. The others ignore the
// type, and 3 is no known decision.
test.each([
  [1, 1, '阶段汇报'],
  [1, 2, '完成汇报'],
  [0, 2, '完成汇报'],
  [8, 3, '未知'],
  [2, 2, '审核不通过'],
  [4, 2, '审核通过'],
  [5, 1, '待汇报'],
  [3, 1, '未知'],
])('a recording in state %i and of type %i has the label %s', (AuditStatus, RecordingType, text) => {
  expect(planNodeRecordingLabel({ AuditStatus, RecordingType }).text).toBe(text)
})

test.each([
  ['主体结构', '封顶', '主体结构(封顶)'],
  ['主体结构', null, '主体结构()'],
])('the name of a node joins %s and %s', (NodeBreakdownName, ScheduleItemName, name) => {
  expect(planNodeName({ NodeBreakdownName, ScheduleItemName })).toBe(name)
})

test('nodes and reports have the right texts even if the server sends their states as text', async () => {
  const node = {
    Status: '2',
    AuditStatus: '4',
    CompleteTime: '2026-03-05 18:00:00',
    ActualCompleteTime: '2026-03-04 18:00:00',
  }
  // The adapter reads this variable at each request, so a new value changes the next answer.
  let PostContent: unknown = [node]
  http.defaults.adapter = (config) =>
    Promise.resolve({
      config,
      data: { State: 1, Msg: '', PostContent },
      status: 200,
      statusText: '',
      headers: {},
    })
  expect(await GetScheduleItemList('plan')).toMatchObject([{ timeText: '实际完成2026-03-04 提前1天', AuditStatus: 4 }])
  // Some servers leave out a state of 0.
  const models = [{ AuditStatus: '1', RecordingType: '2' }, { RecordingType: 1 }]
  // The second model has no `AuditStatus`. It must arrive as 0, because undefined would be looked
  // up among the decisions and get the label for unknown.
  PostContent = {
    ScheduleItemModel: node,
    ScheduleItemRecordingList: models.map((model) => ({ ScheduleItemRecordingModel: model })),
  }
  const { recordings } = await GetSingleScheduleItemDetails('node')
  expect(recordings.map((recording) => planNodeRecordingLabel(recording).text)).toEqual(['完成汇报', '阶段汇报'])
})
