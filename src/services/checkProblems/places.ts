import type { CheckProblemModel, PlanMark, ProblemPlace } from './records'

/** "5" and "B1" are numbers of floors or units; "地下室" and "5层" say themselves what they are. */
const NUMBER = /[\w甲乙丙丁一二三四五六七八九十]$/

export const withUnit = (name: string | null | undefined, unit: string) =>
  (name && NUMBER.test(name) ? name + unit : name ?? '')

/** The parts of a place that are known, from the building to the room. */
export function placeParts({ BuildingName, BuildingUnitName, FloorName, RoomName }: ProblemPlace): string[] {
  return [BuildingName ?? '', withUnit(BuildingUnitName, '单元'), withUnit(FloorName, '层'), RoomName ?? '']
    .filter(Boolean)
}

/** "3#楼 2单元 5层 502" */
export const placeText = (place: ProblemPlace) => placeParts(place).join(' ')

/** The marks that a record carries as text; a text that is none marks nothing. */
export function marksOf({ ProjectPicTagJson }: Pick<CheckProblemModel, 'ProjectPicTagJson'>): PlanMark[] {
  try {
    const marks: unknown = JSON.parse(ProjectPicTagJson || '[]')
    return Array.isArray(marks) ? (marks as PlanMark[]) : []
  } catch {
    return []
  }
}
