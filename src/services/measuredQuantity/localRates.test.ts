import { shell } from '@shell'
import { expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { NO_ID } from '@/utils/noId'
import { passRatesByFloor, readBuildingMeasurements } from './localRates'
import type { MeasureItem } from './records'
import { MEASURE_TABLES } from './tables'

const floors = [{ FloorID: 'f', FloorName: '5' }]

type Measured = [unit: string, Total: number, Burst: number, party?: 1 | 2 | 3]

function ratesOf(MeasureMode: 1 | 2, ...measured: Measured[]) {
  const records = measured.map(([BuildingUnitID, Total, Burst, CheckObj = 1], index) => ({
    MeasureID: `m${index}`,
    MeasureItemID: 'i',
    CheckObj,
    BuildingUnitID,
    FloorID: 'f',
    Total,
    Burst,
  }))
  return passRatesByFloor({ floors, records }, { MeasureItemID: 'i', MeasureMode }, 'u1')[0]!.arr
}

it.each<[string, 1 | 2, Measured[], (string | false)[]]>([
  [
    "a unit's own record goes before the whole building's",
    1,
    [
      [NO_ID, 10, 5],
      ['u1', 20, 2],
    ],
    ['90.00', false, false],
  ],
  [
    'a unit without its own record has the rate of the whole building',
    1,
    [
      [NO_ID, 10, 5],
      ['u2', 20, 2],
    ],
    ['50.00', false, false],
  ],
  [
    'the points of all rooms are counted together',
    2,
    [
      ['u1', 45, 2],
      ['u1', 15, 4],
    ],
    ['90.00', false, false],
  ],
  [
    'rooms of other units are not counted',
    2,
    [
      ['u1', 10, 2],
      ['u2', 10, 0],
      [NO_ID, 10, 0],
    ],
    ['80.00', false, false],
  ],
  [
    'a record without points has no rate',
    1,
    [
      ['u1', 0, 0, 3],
      ['u1', 4, 4, 2],
    ],
    [false, '0.00', false],
  ],
])('%s', (_, mode, measured, rates) => {
  expect(ratesOf(mode, ...measured)).toEqual(rates)
})

it('counts that the server sends as text are added up like numbers', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('rates', '')
  const model = {
    MeasureID: 'm',
    MeasureItemID: 'i',
    CheckObj: '2',
    BuildingID: 'b',
    BuildingUnitID: 'u1',
    FloorID: 'f',
  }
  await DBUtils.tableHandle([model], MEASURE_TABLES.MODELS, 'MeasureID')
  const details = [
    { MeasureDetailID: 'd1', MeasureID: 'm', Total: '12', Burst: '1' },
    { MeasureDetailID: 'd2', MeasureID: 'm', Total: '8', Burst: '3' },
  ]
  await DBUtils.tableHandle(details, MEASURE_TABLES.DETAILS, 'MeasureDetailID')
  const item = { MeasureItemID: 'i', MeasureMode: '1' } as unknown as MeasureItem
  expect(passRatesByFloor({ ...(await readBuildingMeasurements('b')), floors }, item, 'u1')[0]!.arr).toEqual([
    false,
    '80.00',
    false,
  ])
})
