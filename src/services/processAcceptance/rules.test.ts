import { expect, it, test } from 'vitest'
import { ENUMS } from '@/config/enums'
import { NO_ID } from '@/utils/noId'
import { positionText } from './places'
import type { AcceptanceSiteStatus } from './records'
import {
  ACCEPTANCE_FORM_ACTION,
  acceptanceFormActions,
  isAcceptanceLate,
  ACCEPTANCE_FORM_MODE,
  acceptanceFormModeFor,
} from './rules'
import { AcceptanceSiteStates } from './siteStates'

const { NEW, ACCEPT, APPLY_AGAIN, READ } = ACCEPTANCE_FORM_MODE

it.each([
  ['the acceptor of a waiting acceptance decides, even if he has applied for it', 1, 'me', 'me', ACCEPT],
  ['the applicant of a waiting acceptance can only read it', 1, 'me', 'other', READ],
  ['the applicant of a rejected acceptance can apply again', 200, 'me', 'other', APPLY_AGAIN],
  ['the acceptor of a rejected acceptance can only read it', 200, 'other', 'me', READ],
  ['an accepted acceptance can only be read', 2, 'me', 'me', READ],
  ['a status that the server sends as text counts like a number', '200' as never, 'me', 'other', APPLY_AGAIN],
])('%s', (_case, Status, CreaterID, AcceptanceAccountStr, mode) => {
  expect(acceptanceFormModeFor({ Status, CreaterID, AcceptanceAccountStr }, 'me')).toBe(mode)
})

it.each([
  ['a new application', { mode: NEW }, [ACCEPTANCE_FORM_ACTION.SAVE_DRAFT, ACCEPTANCE_FORM_ACTION.APPLY]],
  [
    'a draft',
    { mode: NEW, hasDraft: true },
    [ACCEPTANCE_FORM_ACTION.SAVE_DRAFT, ACCEPTANCE_FORM_ACTION.DELETE_DRAFT, ACCEPTANCE_FORM_ACTION.APPLY],
  ],
  [
    'the acceptor',
    { mode: ACCEPT, isStored: true, mayVoid: true },
    [
      ACCEPTANCE_FORM_ACTION.PASS,
      ACCEPTANCE_FORM_ACTION.REJECT,
      ACCEPTANCE_FORM_ACTION.REASSIGN,
      ACCEPTANCE_FORM_ACTION.VOID,
    ],
  ],
  [
    'the applicant while it waits',
    { mode: READ, isStored: true, mayVoid: true, userId: 'applicant' },
    [ACCEPTANCE_FORM_ACTION.VOID],
  ],
  ['a stranger with the right to void', { mode: READ, isStored: true, mayVoid: true, userId: 'stranger' }, []],
])('form actions for %s', (_case, state, actions) => {
  const model = { Status: 1, CreaterID: 'applicant', AcceptanceAccountStr: 'acceptor' }
  expect(
    acceptanceFormActions({ model, userId: 'acceptor', hasDraft: false, isStored: false, mayVoid: false, ...state }),
  ).toEqual(actions)
})

test('an acceptance is late once its time limit is exceeded, unless it is void', () => {
  const declared = Date.parse('2028-02-28T20:30:00+08:00')
  const ended = Date.parse('2028-03-01T08:30:00+08:00')
  const late = (Status: number, end: number) => isAcceptanceLate({ Status, declared, ended: end }, 36, end)
  expect([1, 2, 200].map((status) => late(status, ended))).toEqual([false, false, false])
  expect([1, 2, 200, 255].map((status) => late(status, ended + 1000))).toEqual([true, true, true, false])
})

test('the text of a place names the unit only in a building with several units', () => {
  const room = { BuildingName: '7#楼', UnitName: '2', FloorID: 'f', FloorName: '9', RoomID: 'r', unitList: 2 }
  expect(
    positionText([
      { ...room, RoomName: '902' },
      { ...room, RoomName: '903' },
    ]),
  ).toBe('7#楼-2-902，7#楼-2-903')
  expect(positionText([{ BuildingName: '8#楼', UnitName: '1', FloorID: 'f', FloorName: '11', unitList: 1 }])).toBe(
    '8#楼-11层',
  )
  expect(positionText([{ BuildingName: '地下车库' }])).toBe('地下车库')
})

let count = 0
const state = (Status: number, place: Partial<AcceptanceSiteStatus>): AcceptanceSiteStatus => ({
  ID: String(++count),
  ProcessAcceptanceItemID: 'item',
  BuildingUnitID: NO_ID,
  FloorID: 'floor',
  RoomID: NO_ID,
  Status,
  UpdateTime: '2026/12/01 08:00:00',
  ...place,
})
const cell = (states: AcceptanceSiteStatus[], type: number, unit: string, rooms = 4) =>
  new AcceptanceSiteStates(states).ofCell({ ProcessAcceptanceItemID: 'item', ProcessAcceptanceType: type }, 'floor', {
    unit,
    rooms,
  })

test('the state of a floor for the whole building counts for each unit without its own state', () => {
  const whole = state(2, {})
  const own = state(1, { BuildingUnitID: 'unit 1', UpdateTime: '2026/11/01 08:00:00' })
  expect(cell([whole], 1, 'unit 1')).toEqual({ status: 2, unit: NO_ID })
  expect(cell([whole, own], 1, 'unit 1')).toEqual({ status: 1, unit: 'unit 1' })
  expect(cell([whole, own], 1, 'unit 2')).toEqual({ status: 2, unit: NO_ID })
})

test('each acceptance status has its colour', () => {
  const colorOf = (status: number) => ENUMS.PROCESS_ACCEPTANCE[status]!.color
  expect([1, 2, 200, 255, 300].map(colorOf)).toEqual(['#FFA800', '#00AF66', '#ed3f14', '#FFFFFF', '#FFFFFF'])
})

test('a floor is accepted once all its rooms are, but waiting or rejected as soon as one room is', () => {
  const room = (Status: number, RoomID: string) => state(Status, { RoomID, BuildingUnitID: 'unit' })
  const three = ['1', '2', '3'].map((id) => room(2, id))
  const statusOf = (states: AcceptanceSiteStatus[]) => cell(states, 2, 'unit').status
  expect(statusOf(three)).toBe(300)
  expect([1, 200, 2].map((status) => statusOf([...three, room(status, '4')]))).toEqual([1, 200, 2])
  expect(cell([], 2, 'unit', 0).status).toBe(300)
})

test('the newest state of a floor or room counts', () => {
  const states = new AcceptanceSiteStates([
    state(2, { BuildingUnitID: 'unit' }),
    state(255, { BuildingUnitID: 'unit', UpdateTime: '2026-12-02T08:00:00' }),
    state(1, { RoomID: 'room', BuildingUnitID: 'unit' }),
    state(200, { BuildingUnitID: 'unit', UpdateTime: null }),
  ])
  expect(states.ofFloor('item', 'floor', 'unit')).toBe(255)
  expect(states.ofRoom('item', 'room')).toBe(1)
  expect(states.ofRoom('item', 'another')).toBe(255)
})
