import type { PlanMark, ProblemPlace } from './records'

export const withUnit = (name: string | null | undefined, unit: string) => (name ? name + unit : '')

type Named<Place> = { [Field in keyof Place]: Place[Field] | null }

/** Building, unit, floor and room; what isn't known is empty. */
const partsOf = ({ BuildingName, BuildingUnitName, FloorName, RoomName }: Named<ProblemPlace>) =>
  [BuildingName ?? '', withUnit(BuildingUnitName, '单元'), withUnit(FloorName, '层'), RoomName ?? ''] as const

/** Each part on a line of its own; one that is missing leaves its line empty. */
export const positionText = ({ UnitName, ...place }: Named<ProblemPlace & { UnitName?: string }>) =>
  partsOf({ ...place, BuildingUnitName: UnitName }).join('\n')

/** In a form: "3#楼2单元5层502" */
export const placeText = (place: ProblemPlace) => partsOf(place).join('')

/** In a list: each part on a line of its own, unless the page folds the blanks. */
export const placeLines = (place: ProblemPlace) => partsOf(place).join(`\n${' '.repeat(8)}`)

/** In a record: "3#楼- 2单元- 5层 -502" */
export function placePath(place: ProblemPlace): string {
  const [building, unit, floor, room] = partsOf(place)
  return [`${building}-`, unit && `${unit}-`, floor, room && `-${room}`].filter(Boolean).join(' ')
}

/** The marks that a record carries as text; a text that is none marks nothing. */
export function marksOf({ ProjectPicTagJson }: { ProjectPicTagJson?: string | null }): PlanMark[] {
  try {
    const marks: unknown = JSON.parse(ProjectPicTagJson || '[]')
    return Array.isArray(marks) ? (marks as (PlanMark | null)[]).filter((mark) => mark !== null) : []
  } catch {
    return []
  }
}
