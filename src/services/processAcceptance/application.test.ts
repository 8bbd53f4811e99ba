import { beforeEach, expect, it } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { createBuildingTabs } from '@/services/buildingTabs'
import type { Project } from '@/services/projects'
import { NO_ID } from '@/utils/noId'
import {
  type ChosenAcceptancePlace,
  type AcceptanceFormPoint,
  type AcceptanceFormRecord,
  checkPointsOfDraft,
  newAcceptanceApplication,
  rememberAcceptor,
  rememberCopyRecipients,
  type ProcessAcceptanceItem,
  recordCheckPointResult,
  placeNamesForList,
  createTileGroups,
  removeTakenPlaces,
  AcceptanceSiteStates,
  type AcceptanceSiteStatus,
} from '.'

beforeEach(() => {
  memoryPhone.reset()
})

const item = { ProcessAcceptanceItemID: 'seal', ProcessAcceptanceItemName: '防水' } as ProcessAcceptanceItem
const building = (number: number) => ({
  BuildingID: `${number}`,
  BuildingName: `${number}#楼`,
  FloorCount: 12,
  CreateTime: `2026/01/0${number}`,
})
const floor = (BuildingID: string, FloorName: string) => ({
  FloorID: `${BuildingID}-${FloorName}`,
  BuildingID,
  FloorName,
  ObjIndex: Number(FloorName),
})
const unit = (BuildingID: string, UnitName: string) => ({
  BuildingUnitID: `${BuildingID}/${UnitName}`,
  BuildingID,
  UnitName,
})
// Like a row of the server: with the names of its floor, unit and building.
const room = (RoomName: string, UnitName: string) => ({
  RoomID: RoomName,
  RoomName,
  FloorID: '7-9',
  FloorName: '9',
  BuildingID: '7',
  BuildingName: '7#楼',
  UnitName,
  BuildingUnitID: `7/${UnitName}`,
  ObjIndex: Number(RoomName),
})
const tabs = createBuildingTabs({
  BuildingList: [building(8), building(7)],
  BuildingUnitList: [unit('7', '2'), unit('7', '1'), unit('8', '1')],
  FloorList: [floor('7', '9'), floor('8', '11')],
  RoomList: [room('901', '1'), room('903', '2'), room('902', '2')],
})

it.each([
  ['7#楼-2', true, ['902', '903'], '7#楼-2-902,7#楼-2-903'],
  ['8#楼', false, ['11层'], '8#楼-11层'],
])('places chosen in %s get short names in the application', (name, byRoom, labels, text) => {
  const tiles = createTileGroups(
    tabs.find(({ BuildingUnitName }) => BuildingUnitName === name)!,
    byRoom,
  ).flatMap((group) => group.tiles)
  expect(tiles.map(({ label }) => label)).toEqual(labels)
  const selectRoomArr = tiles.map(({ part }) => part as unknown as ChosenAcceptancePlace)
  const { ProcessAcceptanceModel: model } = newAcceptanceApplication(
    { selectProcessAcceptance: item, selectRoomArr },
    null,
  )
  expect(placeNamesForList(model.PositionStr)).toBe(text)
})

const taken = { Status: 1, BuildingUnitID: '7/2', FloorID: '7-9', RoomID: NO_ID }

it.each<[string, boolean, Partial<AcceptanceSiteStatus>[], string, string]>([
  ['a room', true, [{ ...taken, RoomID: '902' }], '7#楼-2-902', '7#楼-1-901，7#楼-2-903'],
  ['the floor of one unit, but not of the other', false, [taken], '7#楼-2-9层', '7#楼-1-9层，8#楼-11层'],
  [
    'a floor in both units if it was taken for the whole building',
    false,
    [{ ...taken, BuildingUnitID: NO_ID }],
    '7#楼-1-9层，7#楼-2-9层',
    '8#楼-11层',
  ],
  [
    'no floor if the other application is void',
    false,
    [{ ...taken, Status: 255 }],
    '',
    '7#楼-1-9层，7#楼-2-9层，8#楼-11层',
  ],
  [
    'no room if all are taken',
    true,
    ['901', '902', '903'].map((RoomID) => ({ ...taken, RoomID })),
    '',
    '7#楼-1-901，7#楼-2-902，7#楼-2-903',
  ],
])('an application leaves out taken places: %s', (_, byRoom, rows, removed, rest) => {
  const selectRoomArr = tabs
    .flatMap((tab) => createTileGroups(tab, byRoom))
    .flatMap(({ tiles }) => tiles.map(({ part }) => part as unknown as ChosenAcceptancePlace))
  const application = newAcceptanceApplication({ selectProcessAcceptance: item, selectRoomArr }, null)
  const states = rows.map((row) => ({ ...row, ProcessAcceptanceItemID: 'seal' }) as AcceptanceSiteStatus)
  expect(removeTakenPlaces(application, new AcceptanceSiteStates(states))).toBe(removed)
  const { ProcessAcceptanceModel: model, ProcessAcceptanceSiteList: sites } = application
  expect(model.PositionStr).toBe(rest)
  const nameOf = ({ RoomName, FloorName }: (typeof sites)[number]) => RoomName ?? `${FloorName}层`
  expect(sites.map(nameOf)).toEqual(rest.split('，').map((name) => name.split('-').at(-1)))
})

it('a new application begins with the people chosen last in its project, and with nobody from another project', () => {
  const begin = (ProID: string) =>
    newAcceptanceApplication({ selectProcessAcceptance: item, selectRoomArr: [] }, { ProID } as Project)
      .ProcessAcceptanceModel
  const people = {
    AcceptanceAccountStr: 'a',
    AcceptanceAccountNameStr: '周敏',
    CcAccountStr: 'b,c',
    CcAccountNameStr: '林远,何静',
  }
  const chosen = { ...begin('here'), ...people }
  rememberAcceptor(chosen)
  rememberCopyRecipients(chosen)
  expect(begin('here')).toMatchObject(people)
  expect(begin('elsewhere')).toMatchObject({ ProID: 'elsewhere', AcceptanceAccountStr: '', CcAccountStr: '' })
})

it('a check point whose photo was deleted again has no result, so that the application can be sent', () => {
  const record = newAcceptanceApplication({ selectProcessAcceptance: item, selectRoomArr: [] }, null)
  const point = {
    AcceptancePointID: 'joint',
    ImgList: [{ thumb: 'a' }],
    Directions: '',
    list: [],
  } as unknown as AcceptanceFormPoint
  recordCheckPointResult(point, record, 0, null)
  expect(point.list).toHaveLength(1)
  point.ImgList.pop()
  recordCheckPointResult(point, record, 0, null)
  expect(point.list).toEqual([])
})

it('a draft of a second application keeps the results of the first one as history, and only its own as input', () => {
  const result = (AcceptancePointID: string, ID: string | undefined, Directions: string) => ({
    // Drafts of older versions have `onSelect` in results of the first application, too.
    ProcessAcceptancePointModel: { ID, AcceptancePointID, CreaterID: '', CheckResult: 1, Directions, onSelect: true },
    ProcessAcceptancePointImgList: [],
  })
  const draft = {
    ProcessAcceptanceModel: {},
    ProcessAcceptancePointList: [
      result('joint', 'a', 'first'),
      result('joint', undefined, 'second'),
      result('pipe', 'b', 'first'),
    ],
  } as unknown as AcceptanceFormRecord
  const points = checkPointsOfDraft(
    ['joint', 'pipe'].map((AcceptancePointID) => ({ AcceptancePointID }) as AcceptanceFormPoint),
    draft,
  )
  const history = () =>
    points.map(({ list }) =>
      list.flatMap(({ ProcessAcceptancePointModel: { ID, onSelect } }) => (onSelect ? [] : [ID])),
    )
  expect([points.map(({ Directions }) => Directions), history()]).toEqual([
    ['second', ''],
    [['a'], ['b']],
  ])
  points[1]!.Directions = 'second'
  recordCheckPointResult(points[1]!, draft, 2, 'bath')
  expect(history()).toEqual([['a'], ['b']])
})
