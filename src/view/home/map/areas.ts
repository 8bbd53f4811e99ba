import { logFailure } from '@/app/failureLog'
import type { AreaShape, ProjectLocation } from '@/services/projectLocations'
import { isRealId } from '@/utils/noId'

export interface ProjectArea {
  location: ProjectLocation
  shape: AreaShape
}

const isPosition = (place: unknown): place is [number, number] =>
  Array.isArray(place) && place.length > 1 && place.every((value) => Number.isFinite(value))

/** Leaves out areas whose shape can't be read, and logs them. */
export function parseProjectAreas(locations: readonly ProjectLocation[]): ProjectArea[] {
  return locations.flatMap((location) => {
    try {
      const { points, bgColor, text, position } = JSON.parse(location.LocationJson) as AreaShape
      const corners = points.map(({ x, y }) => ({ x: Number(x), y: Number(y) }))
      if (!corners.every(({ x, y }) => isPosition([x, y])))
        throw new Error(`${location.ProName}: a corner has no place`)
      const place = position?.map(Number)
      return [{ location, shape: { points: corners, bgColor, text, position: isPosition(place) ? place : null } }]
    } catch (error) {
      logFailure(error, '200')
      return []
    }
  })
}

/** A label for all areas of a project. The map shows it until the user zooms in to the streets. */
export interface ProjectLabel {
  id: string
  name: string
  position: [number, number]
}

/**
 * Returns one label for each project, at the position of its first area that has one. Subprojects share the label of
 * their parent.
 */
export function createProjectLabels(areas: readonly ProjectArea[], names: ReadonlyMap<string, string>): ProjectLabel[] {
  const labels = new Map<string, ProjectLabel>()
  for (const {
    location: { ParentProID, ParentProName, ProID, ProName },
    shape: { position },
  } of areas) {
    const id = isRealId(ParentProID) ? ParentProID : ProID
    if (position && !labels.has(id)) labels.set(id, { id, name: names.get(id) || ParentProName || ProName, position })
  }
  return [...labels.values()]
}

/**
 * Whether the point lies inside the outline: a ray from there to the east then crosses the outline an odd number of
 * times.
 */
function isWithin(points: AreaShape['points'], [x, y]: [number, number]): boolean {
  let within = false
  points.forEach((one, index) => {
    const other = points.at(index - 1)!
    const crosses = one.y > y !== other.y > y
    if (crosses && x < ((other.x - one.x) * (y - one.y)) / (other.y - one.y) + one.x) within = !within
  })
  return within
}

export const findProjectAreaAt = (areas: readonly ProjectArea[], place: [number, number]): ProjectArea | undefined =>
  areas.find(({ shape }) => isWithin(shape.points, place))
