import { logFailure } from '@/app/failureLog'
import type { AreaShape, ProjectLocation } from '@/services/projectLocations'
import { isThere } from '@/utils/noId'

export interface ProjectArea {
  location: ProjectLocation
  shape: AreaShape
}

const isPlace = (place: unknown): place is [number, number] =>
  Array.isArray(place) && place.length > 1 && place.every((value) => Number.isFinite(value))

/** One that can't be read hides no other. */
export function readAreas(locations: readonly ProjectLocation[]): ProjectArea[] {
  return locations.flatMap((location) => {
    try {
      const { points, bgColor, text, position } = JSON.parse(location.LocationJson) as AreaShape
      const corners = points.map(({ x, y }) => ({ x: Number(x), y: Number(y) }))
      if (!corners.every(({ x, y }) => isPlace([x, y]))) throw new Error(`${location.ProName}: a corner has no place`)
      const place = position?.map(Number)
      return [{ location, shape: { points: corners, bgColor, text, position: isPlace(place) ? place : null } }]
    } catch (error) {
      logFailure(error, '200')
      return []
    }
  })
}

/** Stands for all areas of a project while the map shows more than a few streets. */
export interface ProjectLabel {
  id: string
  name: string
  position: [number, number]
}

/** One for each project, where the label of its first area stands; its parts share the one of the whole. */
export function labelsOf(areas: readonly ProjectArea[], names: ReadonlyMap<string, string>): ProjectLabel[] {
  const labels = new Map<string, ProjectLabel>()
  for (const {
    location: { ParentProID, ParentProName, ProID, ProName },
    shape: { position },
  } of areas) {
    const id = isThere(ParentProID) ? ParentProID : ProID
    if (position && !labels.has(id)) labels.set(id, { id, name: names.get(id) || ParentProName || ProName, position })
  }
  return [...labels.values()]
}

/** Whether a ray to the east leaves the ring. */
function isWithin(points: AreaShape['points'], [x, y]: [number, number]): boolean {
  let within = false
  points.forEach((one, index) => {
    const other = points.at(index - 1)!
    const crosses = one.y > y !== other.y > y
    if (crosses && x < ((other.x - one.x) * (y - one.y)) / (other.y - one.y) + one.x) within = !within
  })
  return within
}

export const areaAt = (areas: readonly ProjectArea[], place: [number, number]): ProjectArea | undefined =>
  areas.find(({ shape }) => isWithin(shape.points, place))
