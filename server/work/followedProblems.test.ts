/*
 * Checks the lists, status counts and closing rule of the CheckProblem actions against one sample
 * company. The company and its sender are made once and the store lives on between tests, so each
 * test gets a batch of its own and its queries name that batch. `add` writes problems straight
 * into the store, and `total` reads how many of them a person's list holds.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { DAY, timeWithSlashes } from '../times'
import { type CheckProblem, checkProblems, problemTrackings } from './checkProblems'
import { type InspectionBatch, inspectionBatches } from './specialInspection'

const COLLEAGUE = '13800000004'

let company: SampleCompany
let send: ReturnType<SampleCompany['sender']>
/** Each test has its own batch. */
let CheckBatchID: string

beforeAll(async () => {
  company = await SampleCompany.create()
  send = company.sender('CheckProblem')
})

beforeEach(({ task }) => {
  // Vitest gives each test its own task ID, also each row of `it.each`, so batches don't collide.
  CheckBatchID = task.id
  const {
    store,
    project: { ProID },
  } = company
  store.change(() =>
    store.table(inspectionBatches).put({
      InspectionBatchID: CheckBatchID,
      ProID,
      PrincipalID: company.accountOf(OWNER),
      PersonLiableID: '',
      CcAccountStr: '',
    } as InspectionBatch),
  )
})

/** Adds a problem to the batch that is due in `due` days. With `rectified`, it was rectified that many days ago. */
function add(fields: Partial<CheckProblem>, due = 1, rectified?: number) {
  const {
    store,
    project: { ProID },
  } = company
  // The number of stored problems serves as the next ID, which relies on no problem being removed.
  const CheckProblemID = String(store.table(checkProblems).all().length)
  store.change(() => {
    // `fields` comes last, so a test can replace any default, even the batch. A negative `due`
    // lies in the past: -1 means due yesterday.
    store.table(checkProblems).put({
      CheckProblemID,
      ProID,
      ProblemType: 2,
      CheckBatchID,
      Status: 1,
      CreaterID: company.accountOf(OWNER),
      images: [],
      RectificationDate: timeWithSlashes(Date.now() + due * DAY),
      CreateTime: timeWithSlashes(),
      ...fields,
    })
    if (rectified === undefined) return
    store.table(problemTrackings).put({
      ProblemTrackingID: CheckProblemID,
      CheckProblemID,
      ProblemTrackingType: 3,
      images: [],
      CreateTime: timeWithSlashes(Date.now() - rectified * DAY),
    })
  })
  return CheckProblemID
}

const total = async (person: string, filter: object = {}, action = 'GetPCCheckProblemPageList') =>
  (await send<{ TotalItems: number }>(person, action, { CheckBatchID, ...filter })).PostContent.TotalItems

it('counts and rates cover the problems of the list, and the rates leave out void ones', async () => {
  // Only the problem with status 1 is overdue; the other six are due tomorrow. The problem in the
  // batch 'other' must not be counted.
  for (const Status of [200, 200, 200, 1, 2, 3, 255]) add({ Status }, Status === 1 ? -1 : 1)
  add({ Status: 200, CheckBatchID: 'other' })
  const { PostContent, Callback } = await send(SUPERVISOR, 'GetStatusGroup', { CheckBatchID, IsDeleted: false })
  expect(PostContent).toEqual(
    expect.arrayContaining([
      { int1: 200, int2: 3 },
      { int1: 255, int2: 1 },
    ]),
  )
  // Without the void problem (255), six remain. Three of them have status 200, which gives 3 / 6 =
  // 0.5, and five are not past their due date, which gives 5 / 6.
  expect(Callback).toEqual({ Key: 0.5, Value: 5 / 6 })
  // The owner created all these problems and none names the contractor, so his groups are empty.
  expect((await send(CONTRACTOR, 'GetStatusGroup', { CheckBatchID })).PostContent).toEqual([])
})

it('owners and supervisors see every problem, others only those that concern them', async () => {
  add({ CreaterID: company.accountOf(COLLEAGUE) })
  add({ RectificationID: company.accountOf(CONTRACTOR) })
  expect(await total(OWNER)).toBe(2)
  expect(await total(SUPERVISOR)).toBe(2)
  expect(await total(CONTRACTOR, {}, 'GetAuthCheckProblemPageList')).toBe(1)
})

it.each([
  [{ IsOutDateRectification: true }, 1],
  [{ IsOutDate: true, UnRectification: true }, 1],
  [{ BuildIDList: ['1#'] }, 1],
  [{ BuildIDList: ['1#', '2#'] }, 2],
  [{ ProID: 'elsewhere' }, 3],
  [{ ProfessionID: 'none' }, 0],
])('the filter %j finds %i of three problems', async (filter, count) => {
  // The first problem was due two days ago and rectified one day ago, so late. The second was
  // rectified a day before it was due. The third is overdue and not rectified. Thus the first two
  // filters find one each.
  add({ Status: 2, BuildingID: '1#' }, -2, 1)
  add({ Status: 2, BuildingID: '2#' }, -1, 2)
  add({}, -1)
  expect(await total(OWNER, filter)).toBe(count)
})

it('only the author of a problem may close it before it is rectified', async () => {
  const CheckProblemID = add({ RetestID: company.accountOf(SUPERVISOR) })
  const close = (person: string) =>
    send(person, 'SalesItems', {
      ProblemTrackingModel: { CheckProblemID, Content: '不再需要', ProblemTrackingType: 4 },
    })
  // The refused attempt must come first, because the owner's attempt closes the problem. The
  // supervisor is refused although the problem names him in RetestID.
  expect((await close(SUPERVISOR)).State).not.toBe(1)
  expect((await close(OWNER)).State).toBe(1)
  expect(company.store.table(checkProblems).get(CheckProblemID)!.Status).toBe(200)
})
