import { beforeEach, expect, it, vi } from 'vitest'
import type { ProjectLocation } from '@/services/projectLocations'
import { NO_ID } from '@/utils/noId'
import { findProjectAreaAt, createProjectLabels, parseProjectAreas } from './areas'
import { cityCentres, findNearestCity, findCityByName } from './cities'
import { computeMapLabelRises } from './spreading'

const { logHandledError } = vi.hoisted(() => ({ logHandledError: vi.fn() }))
vi.mock('@/utils', async (original) => ({ ...(await original<object>()), logHandledError }))
beforeEach(() => logHandledError.mockReset())

const square = (x: number, y: number) => [
  { x, y },
  { x: x + 2, y },
  { x: x + 2, y: y + 2 },
  { x, y: y + 2 },
]
const location = (name: string, shape: unknown, parent = name): ProjectLocation => ({
  ProID: name,
  ProName: name,
  ParentProID: parent,
  ParentProName: `${parent}（旧名）`,
  LocationJson: typeof shape === 'string' ? shape : JSON.stringify(shape),
})

const locations = [
  location('damaged', '{"points":'),
  location('cornerless', { points: [{ x: 1 }], position: [1, 1] }),
  location('first', { points: square(0, 0), position: [1, 1], text: 'A' }, 'estate'),
  location('second', { points: square(1, 1), position: [2, 2], text: 'B' }, 'estate'),
  location('unlabelled', { points: square(8, 8), position: [] }),
]

it('areas that can not be read are left out and logged', () => {
  expect(parseProjectAreas(locations).map((area) => area.location.ProID)).toEqual(['first', 'second', 'unlabelled'])
  expect(logHandledError).toHaveBeenCalledTimes(2)
})

it.each<[[number, number], string | undefined]>([
  [[0.5, 0.5], 'first'],
  [[1.5, 1.5], 'first'],
  [[2.5, 2.5], 'second'],
  [[9, 9], 'unlabelled'],
  [[5, 1], undefined],
])('the area at %j is %s', (place, name) => {
  expect(findProjectAreaAt(parseProjectAreas(locations), place)?.location.ProID).toBe(name)
})

it('each project gets one label, with its current name', () => {
  const areas = parseProjectAreas(locations)
  expect(createProjectLabels(areas, new Map([['estate', '澜庭']]))).toEqual([
    { id: 'estate', name: '澜庭', position: [1, 1] },
  ])
  expect(createProjectLabels(areas, new Map())[0]!.name).toBe('estate（旧名）')
  const alone = ['villa', 'tower'].map((name) => location(name, { points: square(0, 0), position: [1, 1] }, NO_ID))
  expect(createProjectLabels(parseProjectAreas(alone), new Map()).map(({ id }) => id)).toEqual(['villa', 'tower'])
})

it('labels rise above others that they would cover, and stay in place otherwise', () => {
  const boxes = [
    [0, 100],
    [40, 90],
    [20, 80],
    [200, 95],
  ].map(([x, y]) => ({ x: x!, y: y!, width: 50 }))
  expect(computeMapLabelRises(boxes, 44)).toEqual([0, 34, 68, 0])
})

it('every city is found by its short name, its full name and its position', () => {
  for (const city of cityCentres) expect([findCityByName(city.name), findNearestCity(city)]).toEqual([city, city])
  expect([findCityByName('杭州市')?.name, findCityByName('延边朝鲜族自治州')?.name, findCityByName('纽约')]).toEqual([
    '杭州',
    '延边',
    undefined,
  ])
  expect(findNearestCity({ longitude: 120.98, latitude: 31.39 })?.name).toBe('苏州')
  expect(findNearestCity({ longitude: 2.35, latitude: 48.86 })).toBeUndefined()
})
