import { expect, it, vi } from 'vitest'
import { ACCEPTANCE_STATUS, ACCEPTANCE_TYPE_BY_ROOM } from '../src/services/processAcceptance/rules'
import { SampleCompany } from '../tests/support/sampleCompany'
import { floors, rooms } from './company/records'
import { processItems } from './dictionaries/records'
import { startOfDay } from './times'
import { checkProblems, findPendingPerson } from './work/checkProblems'
import { scheduleItems } from './work/progressPlans'
import { processAcceptances, listAcceptanceStatusByPlace } from './work/processAcceptances'
import { TaskStatus, userTasks } from './work/tasks'
import { approvalFlows, ApprovalFlowStatus } from './work/workflow/flows'

// As if the sample site first started late in the evening: its records must be right at any hour.
vi.useFakeTimers({ now: startOfDay(Date.now()) + 22 * 60 * 60 * 1000, toFake: ['Date'] })
const { store } = await SampleCompany.create()
vi.useRealTimers()
const acceptances = store.table(processAcceptances).all()

it('sample acceptances name existing floors or rooms, as their process item requires', () => {
  const misplaced = acceptances.flatMap(({ ProcessAcceptanceModel: model, ProcessAcceptanceSiteList: sites }) => {
    const isByRoom =
      store.table(processItems).get(model.ProcessAcceptanceItemID)!.ProcessAcceptanceType === ACCEPTANCE_TYPE_BY_ROOM
    return sites
      .filter(
        ({ BuildingID, FloorID, RoomID }) =>
          Boolean(RoomID) !== isByRoom ||
          store.table(floors).get(FloorID!)?.BuildingID !== BuildingID ||
          (RoomID && store.table(rooms).get(RoomID)?.FloorID !== FloorID),
      )
      .map(() => model.PositionStr)
  })
  expect(acceptances.length).toBeGreaterThan(500)
  expect(misplaced).toEqual([])
})

it('no place has passed a sample acceptance that it passes again or still waits for', () => {
  const { PASSED, WAITING } = ACCEPTANCE_STATUS
  const passed = acceptances
    .filter(({ ProcessAcceptanceModel: { Status } }) => Status === PASSED || Status === WAITING)
    .flatMap(listAcceptanceStatusByPlace)
    .map((place) => [place.ProcessAcceptanceItemName, place.BuildingUnitID, place.FloorID, place.RoomID].join(' '))
  expect(passed.filter((place, index) => passed.indexOf(place) !== index)).toEqual([])
})

it('each sample record that waits for a person is among his to-dos', () => {
  const { WAITING, REJECTED } = ACCEPTANCE_STATUS
  const turns = [
    ...store
      .table(checkProblems)
      .all()
      .map((problem) => [problem.CheckProblemID, findPendingPerson(store, problem), problem.ProblemDescription]),
    ...acceptances.map(({ ProcessAcceptanceModel: { ProcessAcceptanceID, Status, ...model } }) => [
      ProcessAcceptanceID,
      { [WAITING]: model.AcceptanceAccountStr, [REJECTED]: model.CreaterID }[Status],
      model.PositionStr,
    ]),
    ...store
      .table(approvalFlows)
      .where({ Status: ApprovalFlowStatus.running })
      .map((flow) => [flow.BusinessTableID, flow.CurrentAccountID, `document ${flow.BusinessType}`]),
  ].filter(([, person]) => person)
  const todos = new Set(
    store
      .table(userTasks)
      .where({ Status: TaskStatus.open })
      .map(({ BusinessTableID, AccountID }) => `${BusinessTableID} ${AccountID}`),
  )
  expect(turns.length).toBeGreaterThan(50)
  expect(turns.filter(([record, person]) => !todos.has(`${record} ${person}`)).map(([, , text]) => text)).toEqual([])
})

it('a sample plan node that was completed on its last day is on time', () => {
  const done = store
    .table(scheduleItems)
    .all()
    .filter((node) => node.ActualCompleteTime?.slice(0, 10) === node.CompleteTime.slice(0, 10))
  expect(done.length).toBeGreaterThan(0)
  expect(done.filter((node) => node.ActualCompleteTime! >= node.CompleteTime)).toEqual([])
})
