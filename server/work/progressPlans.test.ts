/*
 * Drives nodes of a building's progress plan through report, approval and rejection by way of the
 * request sender. The checks read the node's state, the open to-dos and the stored entries after
 * each step. The two tests share one company but use different nodes, so neither disturbs the
 * other's node.
 */
import { expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { nodeRecordings, scheduleItems } from './progressPlans'
import { userTasks } from './tasks'

const company = await SampleCompany.create()
const {
  store,
  accountOf,
  project: { ProID },
} = company
const send = company.sender('Schedule')
const plan = store.table(scheduleItems).where({ ProID, BuildingName: '1#楼' })

/** Nodes that wait for a report by the contractor, with the supervisor as their reviewer. */
const [waiting, further] = plan.filter(({ AuditStatus }) => AuditStatus === 8)
/**
 * Fetches the node anew on each call, because `plan` was read before the tests changed anything.
 */
const node = (id = waiting!.ScheduleItemID) => store.table(scheduleItems).get(id)!
const report = (id: string, RecordingType: number, fields = {}) => ({
  ScheduleItemRecordingModel: { ScheduleItemID: id, Content: '完成', RecordingType, ...fields },
  ScheduleItemRecordingImgList: [],
})
/**
 * The accounts with an open to-do for the node, which shows whose turn it is.
 */
const turnsOf = (id: string) =>
  store
    .table(userTasks)
    .where({ BusinessTableID: id, Status: 1 })
    .map(({ AccountID }) => AccountID)
const reviewedBy = (mobile: string) => ({ ReviewerID: accountOf(mobile) })

it('a node passes from its report to its approval, and its completion in time raises the rate of its plan', async () => {
  const { PostContent: before } = await send<object[]>(OWNER, 'GetBuildingPlan', { ProjectID: ProID })
  expect(before[0]).toMatchObject({ BuildingName: '1#楼', OnTimeRate: 63, DelayCount: 3 })

  const id = waiting!.ScheduleItemID
  expect((await send(OWNER, 'ProgressReport', report(id, 2))).Msg).toBe('只有节点负责人可以汇报')
  // Type 1 is a stage report: the node still waits for its completion, and the turn stays with the
  // contractor.
  await send(CONTRACTOR, 'ProgressReport', report(id, 1))
  expect([node().AuditStatus, turnsOf(id)]).toEqual([8, [accountOf(CONTRACTOR)]])
  await send(CONTRACTOR, 'ProgressReport', report(id, 2, reviewedBy(OWNER)))
  expect([node().AuditStatus, turnsOf(id)]).toEqual([1, [accountOf(OWNER)]])
  // The node now waits for its review, so a further report is refused with state 8.
  expect((await send(CONTRACTOR, 'ProgressReport', report(id, 2))).State).toBe(8)
  expect((await send(SUPERVISOR, 'Approved', { ScheduleItemID: id, Content: '同意' })).Msg).toBe(
    '只有节点审核人可以审核',
  )
  await send(OWNER, 'Approved', { ScheduleItemID: id, Content: '同意' })
  // Completion is dated by the report, so the time taken by the approval doesn't count.
  expect(node()).toMatchObject({ AuditStatus: 4, Status: 2, ActualCompleteTime: node().ReportTime })
  expect(turnsOf(id)).toEqual([])

  const { PostContent: after } = await send<object[]>(OWNER, 'GetBuildingPlan', { ProjectID: ProID })
  expect(after[0]).toMatchObject({ OnTimeRate: 67, DelayCount: 3 })
})

it('a report that is sent again after a lost response is stored once, with its changes, until another user has acted', async () => {
  const id = further!.ScheduleItemID
  const submit = (wish: object) => send(CONTRACTOR, 'ProgressReport', wish, 'key')
  const recordings = () => store.table(nodeRecordings).where({ ScheduleItemID: id })
  await submit(report(id, 2, reviewedBy(OWNER)))
  expect((await submit(report(id, 2, reviewedBy(OWNER)))).State).toBe(1)
  expect([recordings().length, turnsOf(id)]).toEqual([1, [accountOf(OWNER)]])

  // Under the same key, a stage report replaces the completion. The node returns to its state
  // before the first report, with its former reviewer, and the contractor gets his turn back.
  await submit(report(id, 1, { Content: '还差两跨' }))
  expect(recordings()).toMatchObject([{ Content: '还差两跨', RecordingType: 1 }])
  expect([node(id).AuditStatus, node(id).ReviewerID, turnsOf(id)]).toEqual([
    8,
    further!.ReviewerID,
    [accountOf(CONTRACTOR)],
  ])

  await submit(report(id, 2, reviewedBy(SUPERVISOR)))
  await send(SUPERVISOR, 'Reject', { ScheduleItemID: id, Content: '不同意' }, 'other')
  // After the rejection, the identical report still succeeds as a mere repeat, but the one with
  // another reviewer comes too late.
  const states = [
    await submit(report(id, 2, reviewedBy(SUPERVISOR))),
    await submit(report(id, 2, reviewedBy(OWNER))),
  ].map(({ State }) => State)
  // Two entries remain: the report, replaced each time, and the rejection.
  expect([states, node(id).AuditStatus, node(id).ReviewerID, recordings().length]).toEqual([
    [1, 8],
    2,
    accountOf(SUPERVISOR),
    2,
  ])

  // Sent without the earlier key, so it counts as a new report.
  await send(CONTRACTOR, 'ProgressReport', report(id, 2, reviewedBy(SUPERVISOR)))
  const decided = (Content: string) => send(SUPERVISOR, 'Reject', { ScheduleItemID: id, Content }, 'other')
  // Repeating the old rejection succeeds without touching the new report: the node still waits for
  // review.
  expect([(await decided('不同意')).State, (await decided('仍不同意')).State, node(id).AuditStatus]).toEqual([1, 8, 1])
})
