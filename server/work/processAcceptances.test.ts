/*
 * Runs process acceptances through the sample company's request sender and checks both the
 * responses and the stored records. A fresh application by the contractor, with the supervisor as
 * acceptor, precedes each test, while the company and its store are shared by all of them. The
 * tests cover refused requests, messages, repeated requests and the lateness filter. A repeated
 * request carries the same key as its first sending, given as the last argument of `send`.
 */
import { beforeEach, expect, it } from 'vitest'
import type { AcceptanceSummary, ProcessAcceptanceRecord } from '../../src/services/processAcceptance/records'
import { isAcceptanceLate } from '../../src/services/processAcceptance/rules'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { buildings } from '../company/records'
import { processItems } from '../dictionaries/records'
import { processAcceptances } from './processAcceptances'
import { sentMessages } from './tasks'

const MANAGER = '13800000006'

const company = await SampleCompany.create()
const { store, accountOf: idOf } = company
const send = company.sender('ProcessAcceptance')

/**
 * Rises with each default application, so that each gets a floor of its own. A repeated floor
 * would be refused, because the earlier application for it still waits.
 */
let floor = 0
const stateOf = (id: string) => store.table(processAcceptances).get(id)!.ProcessAcceptanceModel.Status

/**
 * Builds a valid application that a test can spoil in one respect: `people` overrides fields of
 * the model, `sites` replaces the list of places. An empty `sites` list stays empty, since only
 * null or undefined falls back to the default place.
 */
function application(people: object = {}, sites?: object[]) {
  const { ProID } = company.project
  const [building] = store.table(buildings).where({ ProjectID: ProID })
  return {
    ProcessAcceptanceModel: {
      ProID,
      ProcessAcceptanceItemID: store.table(processItems).all().at(-1)!.ProcessAcceptanceItemID,
      PositionStr: '1#楼',
      AcceptanceAccountStr: idOf(SUPERVISOR),
      CcAccountStr: '',
      ...people,
    },
    ProcessAcceptanceSiteList: sites ?? [{ BuildingID: building!.BuildingID, FloorID: `floor ${++floor}` }],
  } as unknown as ProcessAcceptanceRecord
}

let id: string

// Earlier applications stay in the shared store, so tests look up their own by `id` or compare
// counts instead of expecting fixed totals.
beforeEach(async () => {
  id = (await send(CONTRACTOR, 'Create', application())).PostContent as string
})

// The contents are functions because the table is built before `beforeEach` has set `id`. The last
// case applies once more for the very place that the fresh application occupies.
it.each<[name: string, make: () => object]>([
  ['without an acceptor', () => application({ AcceptanceAccountStr: '' })],
  ['to an unknown user', () => application({ AcceptanceAccountStr: 'nobody' })],
  ['without a place', () => application({}, [])],
  ['for a building elsewhere', () => application({}, [{ BuildingID: 'elsewhere' }])],
  [
    'for a place that waits for its acceptance',
    () => application({}, store.table(processAcceptances).get(id)!.ProcessAcceptanceSiteList),
  ],
])('an application %s is refused', async (_name, make) => {
  // Counted after `beforeEach`, so that any further record must come from the refused application.
  const before = store.table(processAcceptances).all().length
  expect(await send(CONTRACTOR, 'Create', make())).toMatchObject({ State: 2 })
  expect(store.table(processAcceptances).all()).toHaveLength(before)
})

// Here too the functions delay reading `id` until the test runs. The verdict without `IsPass`
// comes from the rightful acceptor, so its sender can't be the reason for the refusal.
it.each<[name: string, who: string, action: string, content: () => unknown]>([
  ['a verdict by another user', OWNER, 'ProcessAccepting', () => ({ ID: id, IsPass: true })],
  ['a verdict of the applicant', CONTRACTOR, 'ProcessAccepting', () => ({ ID: id, IsPass: true })],
  ['a verdict that neither passes nor rejects', SUPERVISOR, 'ProcessAccepting', () => ({ ID: id })],
  [
    'a hand-over by another user',
    OWNER,
    'UpdateAcceptanceAccount',
    () => ({ ProcessAcceptanceID: id, AcceptanceAccountStr: idOf(OWNER) }),
  ],
])('%s changes nothing', async (_name, who, action, content) => {
  expect(await send(who, action, content())).toMatchObject({ State: 2 })
  // Status 1 and the supervisor as acceptor are the state that `beforeEach` left behind.
  expect(store.table(processAcceptances).get(id)!.ProcessAcceptanceModel).toMatchObject({
    Status: 1,
    AcceptanceAccountStr: idOf(SUPERVISOR),
  })
})

it.each<[how: string, action: string, content: () => unknown, code: number]>([
  ['is accepted', 'ProcessAccepting', () => ({ ID: id, IsPass: true }), 6],
  ['is rejected', 'ProcessAccepting', () => ({ ID: id, IsPass: false }), 6],
  ['is voided by its acceptor', 'Abolished', () => id, 56],
])('the applicant gets one message when an acceptance %s', async (_how, action, content, code) => {
  expect(await send(SUPERVISOR, action, content())).toMatchObject({ State: 1 })
  // Filters by record, since both accounts also hold messages about applications from other tests.
  const heard = (who: string) =>
    store
      .table(sentMessages)
      .where({ AccountID: idOf(who) })
      .filter(({ message }) => message.ID === id)
      .map(({ message }) => message.Code)
  // The applicant hears just the outcome. The acceptor keeps the one message from the application,
  // code 5, and gets none about his own decision.
  expect([heard(CONTRACTOR), heard(SUPERVISOR)]).toEqual([[code], [5]])
})

// Both verdicts use the key 'tap'. The same content yields the stored response, while the opposite
// verdict under that key gets state 8 and leaves the acceptance passed.
it('a decision that is sent again gets its first response, and a different one is refused as too late', async () => {
  const pass = () => send(SUPERVISOR, 'ProcessAccepting', { ID: id, IsPass: true }, 'tap')
  const first = await pass()
  expect(first).toMatchObject({ State: 1 })
  expect(await pass()).toEqual(first)
  expect(await send(SUPERVISOR, 'ProcessAccepting', { ID: id, IsPass: false }, 'tap')).toMatchObject({ State: 8 })
  expect(stateOf(id)).toBe(2)
  // One entry for the application and one for the verdict: the repeated requests add none.
  expect(store.table(processAcceptances).get(id)!.ProcessAcceptanceSiteLog).toHaveLength(2)
})

it('an application that is sent again after a lost response takes its changes', async () => {
  const sent = application()
  const { PostContent: stored } = await send(CONTRACTOR, 'Create', sent, 'draft')
  const again = {
    ...sent,
    ProcessAcceptanceModel: { ...sent.ProcessAcceptanceModel, AcceptanceAccountStr: idOf(OWNER) },
  }
  // The response names the ID from the first sending, so the changed acceptor went into the
  // existing record and no second application arose.
  expect(await send(CONTRACTOR, 'Create', again, 'draft')).toMatchObject({ State: 1, PostContent: stored })
  expect(store.table(processAcceptances).get(String(stored))!.ProcessAcceptanceModel.AcceptanceAccountStr).toBe(
    idOf(OWNER),
  )
})

/**
 * Lists the checked points as result and note, such as "4 阴角不方正", in stored order.
 */
const resultsOf = (key: string) =>
  store
    .table(processAcceptances)
    .get(key)!
    .ProcessAcceptancePointList.map(
      ({ ProcessAcceptancePointModel: { Directions, CheckResult } }) => `${CheckResult} ${Directions}`,
    )
/**
 * Reads `id` when called, so it addresses the application of the running test. `rest` adds the
 * fields in which a verdict and a second application differ.
 */
const withNote = (Directions: string, rest: object = {}) => ({
  ID: id,
  ...rest,
  ProcessAcceptancePointList: [{ ProcessAcceptancePointModel: { Directions }, ProcessAcceptancePointImgList: [] }],
})

// Walks one acceptance through rejection, second application and hand-over, sending each step
// twice with one key and a change in the second sending.
it('a verdict and a second application that are sent again after a lost response take their changes', async () => {
  const reject = (note: string) => send(SUPERVISOR, 'ProcessAccepting', withNote(note, { IsPass: false }), 'verdict')
  const again = (note: string, who = SUPERVISOR) =>
    send(CONTRACTOR, 'Update', withNote(note, { ProcessAcceptanceModel: { AcceptanceAccountStr: idOf(who) } }), 'again')
  await reject('阴角')
  expect(await reject('阴角不方正')).toMatchObject({ State: 1, PostContent: { Status: 200 } })
  // One point remains: the corrected note has replaced the first note instead of standing beside
  // it.
  expect(resultsOf(id)).toEqual(['4 阴角不方正'])

  await again('已修')
  expect(await again('已修整', OWNER)).toMatchObject({
    State: 1,
    PostContent: { ProcessAcceptanceModel: { AcceptanceAccountStr: idOf(OWNER) } },
  })
  expect(resultsOf(id)).toEqual(['4 阴角不方正', '1 已修整'])

  // The owner may hand over because the corrected second application made him the acceptor.
  const handOn = (who: string) =>
    send(OWNER, 'UpdateAcceptanceAccount', { ProcessAcceptanceID: id, AcceptanceAccountStr: idOf(who) }, 'hand-over')
  await handOn(SUPERVISOR)
  expect(await handOn(MANAGER)).toMatchObject({
    State: 1,
    PostContent: { ProcessAcceptanceModel: { AcceptanceAccountStr: idOf(MANAGER) } },
  })
  // Seven requests leave four entries: application, rejection, second application and hand-over. A
  // corrected step keeps its single entry.
  expect(
    store
      .table(processAcceptances)
      .get(id)!
      .ProcessAcceptanceSiteLog.map(({ LogType }) => LogType),
  ).toEqual([1, 200, 1, 3])

  // Others have acted since, so the verdict can't be changed any more.
  expect(await reject('太晚')).toMatchObject({ State: 2, Msg: expect.stringContaining('本次修改未保存') })
  expect(resultsOf(id)).toEqual(['4 阴角不方正', '1 已修整'])
  expect(stateOf(id)).toBe(1)
})

// From 28 February 20:30 to 1 March 08:30 is 36 hours in 2028: 24 hours to the evening of the
// 29th, then 12 more. In a year without a leap day it would be 12.
it('the filter and the badge agree on which acceptances are late, even over a leap day', async () => {
  const times = { DeclareTime: '2028/02/28 20:30:00', Status: 2 }
  const { ProcessAcceptanceModel: model } = store.table(processAcceptances).get(id)!
  // Writes the end time straight into the store, then asks for the list with the filter. Returns
  // undefined if the filter leaves the acceptance out, otherwise what the shared rule says about
  // the listed times.
  const ended = async (EndTime: string, IsOverdue: 0 | 1) => {
    store.change(() =>
      store.table(processAcceptances).update(id, { ProcessAcceptanceModel: { ...model, ...times, EndTime } }),
    )
    const { PostContent } = await send(OWNER, 'GetProcessAcceptanceList', { IsOverdue, ProID: company.project.ProID })
    const found = (PostContent as AcceptanceSummary[]).find(({ ProcessAcceptanceID }) => ProcessAcceptanceID === id)
    return (
      found &&
      isAcceptanceLate({ Status: 2, declared: Date.parse(found.DeclareTime), ended: Date.parse(found.EndTime!) }, 36)
    )
  }
  // Exactly 36 hours still counts as in time, so the filter for late ones leaves it out.
  expect([await ended('2028/03/01 08:30:00', 0), await ended('2028/03/01 08:30:00', 1)]).toEqual([false, undefined])
  // One second more turns both answers round.
  expect([await ended('2028/03/01 08:30:01', 0), await ended('2028/03/01 08:30:01', 1)]).toEqual([undefined, true])
})
