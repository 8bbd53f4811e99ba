import { expect, it } from 'vitest'
import { createScoreSlices } from './pointSlices'

const businesses = (...scores: number[]) =>
  scores.map((TotalScore, place) => ({
    BusinessTypeID: String(place),
    BusinessTypeName: `业务${place}`,
    TotalCount: 1,
    TotalScore,
  }))

it.each([
  ['each of ten businesses', businesses(10, 9, 8, 7, 6, 5, 4, 3, 2, 1), 10, { name: '业务9', value: 1 }],
  [
    'ten of twelve businesses, and the others as one',
    businesses(12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1),
    11,
    { name: '其他', value: 3 },
  ],
  ['a business without points, but none with negative points', businesses(5, 0, -3), 2, { name: '业务1', value: 0 }],
])('the chart shows %s', (_, records, count, last) => {
  const slices = createScoreSlices(records)
  expect(slices).toHaveLength(count)
  expect(slices.at(-1)).toMatchObject(last)
})
