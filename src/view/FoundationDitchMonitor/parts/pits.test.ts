import { expect, it } from 'vitest'
import '../../../../tests/support/memoryPhone'
import type { PitPoint } from '@/services/foundationPits'
import { pitObservationDelay, groupPitPointsByItem } from './pitRecord'
import { pitPhotoTiles } from './schemePits'

it.each([
  [null, '2026-05-03 10:00:00', null],
  ['unknown', '2026-05-03 10:00:00', null],
  ['2026-05-03 10:00:00', '2026-05-03 10:00:00', null],
  ['2026-05-04 00:00:00', '2026-05-03 10:00:00', null],
  ['2026-05-03 08:00:00', '2026-05-03 10:30:00', '2小时30分钟'],
])('an observation due at %s and made at %s is late by %s', (EstimatedObservationTime, ObservationTime, delay) => {
  expect(pitObservationDelay({ EstimatedObservationTime, ObservationTime })).toBe(delay)
})

it('points are grouped by item, in the order in which the items first appear', () => {
  const point = (Dot: string, MonitorProjectID: string) =>
    ({ Dot, MonitorProjectID, MonitorProjectName: `${MonitorProjectID}!` }) as PitPoint
  const items = groupPitPointsByItem([point('1', 'b'), point('2', 'a'), point('3', 'b')])
  expect(items.map(({ name, points }) => [name, ...points.map(({ Dot }) => Dot)])).toEqual([
    ['b!', '1', '3'],
    ['a!', '2'],
  ])
})

it('the index of a tile is that of its first photo among the photos of all observations', () => {
  const pits = [4, 0, 2, 3].map((count) => ({
    day: '',
    photos: Array.from({ length: count }, () => 'https://a.test/a.jpg'),
  }))
  expect(pitPhotoTiles(pits as never).map(({ index }) => index)).toEqual([0, 4, 6])
})
