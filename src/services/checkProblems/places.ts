import type { PlanMark, ProblemPlace } from './records'

export const nameWithSuffix = (name: string | null | undefined, unit: string) => (name ? name + unit : '')

type Named<Place> = { [Field in keyof Place]: Place[Field] | null }

/** The texts of building, unit, floor and room; unknown parts are empty. */
const partsOf = ({ BuildingName, BuildingUnitName, FloorName, RoomName }: Named<ProblemPlace>) =>
  [
    BuildingName ?? '',
    nameWithSuffix(BuildingUnitName, '单元'),
    nameWithSuffix(FloorName, '层'),
    RoomName ?? '',
  ] as const

/** The place with a line for each part: building, unit, floor and room. Unknown parts leave an empty line. */
export const problemPlaceInLines = ({ UnitName, ...place }: Named<ProblemPlace & { UnitName?: string }>) =>
  partsOf({ ...place, BuildingUnitName: UnitName }).join('\n')

/** The place as forms show it: "3#楼2单元5层502" */
export const problemPlaceText = (place: Named<ProblemPlace>) => partsOf(place).join('')

/** The place as lists show it, with an indented line for each part. */
export const problemPlaceInListRow = (place: ProblemPlace) => partsOf(place).join(`\n${' '.repeat(8)}`)

/** The place as the page of a problem shows it: "3#楼- 2单元- 5层 -502" */
export function problemPlaceInRecord(place: ProblemPlace): string {
  const [building, unit, floor, room] = partsOf(place)
  return [`${building}-`, unit && `${unit}-`, floor, room && `-${room}`].filter(Boolean).join(' ')
}

/** Reads the marks on the plan from their JSON text; returns none when the text is invalid. */
export function readPlanMarks({ ProjectPicTagJson }: { ProjectPicTagJson?: string | null }): PlanMark[] {
  try {
    const marks: unknown = JSON.parse(ProjectPicTagJson || '[]')
    return Array.isArray(marks) ? (marks as (PlanMark | null)[]).filter((mark) => mark !== null) : []
  } catch {
    return []
  }
}
