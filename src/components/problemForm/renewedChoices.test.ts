import { expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { NO_ID } from '@/utils/noId'
import { renewedChoices } from './renewedChoices'

const last = {
  ProID: 'p',
  BuildingID: 'b',
  BuildingName: '1#楼',
  BuildingUnitID: NO_ID,
  BuildingUnitName: '',
  FloorID: 'f',
  FloorName: '3',
  RoomID: '',
  RoomName: '',
  ProjectPicUrl: 'old.png',
  CheckItemID: 'wall',
  CheckItemName: '墙体',
}
const building = { BuildingID: 'b', ProjectID: 'p', BuildingName: '1#楼', FloorCount: 2, CreateTime: '2026-01-01' }
const floor = { FloorID: 'f', BuildingID: 'b', FloorName: '3', FloorImg: 'old.png', ObjIndex: 3 }
const others = { building: { ...building, BuildingID: 'c' }, floor: { ...floor, FloorID: 'g' } }
const nowhere = {
  BuildingID: '',
  BuildingName: '',
  BuildingUnitID: '',
  FloorID: '',
  FloorName: '',
  ProjectPicUrl: '',
}
const items = [
  { CheckItemID: 'wall', CheckItemName: '墙体' },
  { CheckItemID: 'roof', CheckItemName: '屋面' },
]

it.each([
  ['stay', [building], [floor], items, {}],
  [
    'have new names and another plan',
    [{ ...building, BuildingName: 'A座' }],
    [{ ...floor, FloorImg: 'new.png' }],
    [{ ...items[0]!, CheckItemName: '砌体' }],
    { BuildingName: 'A座', ProjectPicUrl: 'new.png', CheckItemName: '砌体' },
  ],
  ['are gone', [building], [others.floor], [items[1]!], { ...nowhere, CheckItemID: '', CheckItemName: '' }],
  ['went with their building', [others.building], [others.floor], items, nowhere],
  ["stay where their floors haven't come", [building], [], [], {}],
  ['stay where the phone knows nothing', [], [], [], {}],
])('the place and the check item of the last problem %s', async (_case, buildings, floors, known, changed) => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  await DBUtils.tableHandle([...buildings], 't_building', 'BuildingID')
  await DBUtils.tableHandle([...floors], 't_floor', 'FloorID')
  await DBUtils.tableHandle([...known], 't_check_item', 'CheckItemID')
  expect({ ...last, ...(await renewedChoices(last)) }).toMatchObject({ ...last, ...changed })
})
