import { expect, it } from 'vitest'
import { NO_ID } from '@/utils/noId'
import {
  passRateTextOfRecord,
  recordsOfUnitOrBuilding,
  isOutOfTolerance,
  arePassRatesTooFarApart,
  measuringPartyOf,
  pooledPassRateText,
  rateText,
} from './rules'

it.each([
  [1, 1],
  [5, 1],
  [4, 2],
  [3, 3],
  [6, 0],
  [undefined, 0],
])('organisation type %s measures as party %s', (type, party) => {
  expect(measuringPartyOf(type)).toBe(party)
})

it('the pass rate counts the points of all records together, and is false without points', () => {
  expect(
    pooledPassRateText([
      { Total: 45, Burst: 2 },
      { Total: 15, Burst: 4 },
    ]),
  ).toBe('90.00')
  expect(pooledPassRateText([{ Total: 4, Burst: 4 }])).toBe('0.00')
  expect(pooledPassRateText([{ Total: 0, Burst: 0 }])).toBe(false)
  expect(pooledPassRateText([])).toBe(false)
})

it.each([
  [2 / 3, '66.67'],
  [1, '100.00'],
  [0.0295, '2.95'],
  [0.57345, '57.35'],
])('a rate of %s is shown as %s', (rate, text) => {
  expect(rateText(rate)).toBe(text)
})

it.each([
  [0, '0.00'],
  ['0.875', '87.50'],
  ['', false],
  [null, false],
])('the rate %j of a record is shown as %j', (rate, text) => {
  expect(passRateTextOfRecord(rate)).toBe(text)
})

it.each([
  [['64.60', '62.00', '59.60'], true],
  [['95.00', '91.00', '90.01'], false],
  [['0.00', '0.00', '5.00'], true],
  [['9.00', '10.00', '12.00'], false],
  [['100.00', '60.00', false], false],
] as const)('rates of %s differ too much: %s', (rates, result) => {
  expect(arePassRatesTooFarApart(rates)).toBe(result)
})

it('a unit has its own records, or else the records for the whole building', () => {
  const [own, other, whole] = ['unit 1', 'unit 2', NO_ID].map((BuildingUnitID) => ({ BuildingUnitID }))
  expect(recordsOfUnitOrBuilding([whole!, other!, own!], 'unit 1')).toEqual([own])
  expect(recordsOfUnitOrBuilding([whole!, other!], 'unit 1')).toEqual([whole])
  expect(recordsOfUnitOrBuilding([other!], 'unit 1')).toEqual([])
})

it.each([
  [-3, false],
  [3, false],
  [-3.01, true],
  [3.01, true],
  [0.05, false],
])('%s is out of the tolerance from -3 to 3: %s', (value, isOut) => {
  expect(isOutOfTolerance(value, { LowerLimit: -3, UpperLimit: 3 })).toBe(isOut)
})
