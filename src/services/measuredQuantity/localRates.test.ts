import { expect, it } from 'vitest'
import { NO_ID } from '@/utils/noId'
import { localRates } from './localRates'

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
  return localRates({ floors, records }, { MeasureItemID: 'i', MeasureMode }, 'u1')[0]!.arr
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
    'which stands for every unit without one',
    1,
    [
      [NO_ID, 10, 5],
      ['u2', 20, 2],
    ],
    ['50.00', false, false],
  ],
  [
    'rooms pool their points',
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
