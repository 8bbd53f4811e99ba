import { type ConstructionEntry, FINISHED, type Progress, type StationPlace } from './records'

const progress = (done: number, total: number): string => (done === total ? FINISHED : `${done}/${total}`)

/** An item counts once, however many people have judged it. */
export const constructionProgress = (entries: readonly Pick<ConstructionEntry, 'SupervisorTypeCheckItemID'>[], total: number) =>
  progress(new Set(entries.map(({ SupervisorTypeCheckItemID: item }) => item)).size, total)

export const checkDataProgress = (values: readonly unknown[], total: number) => progress(values.length, total)

export const problemProgress = (problems: readonly unknown[]) => (problems.length ? String(problems.length) : FINISHED)

export const isFinished = (text?: Progress) => text === FINISHED

export const progressText = (text?: Progress) =>
  (isFinished(text) ? '已检查' : `待检查${text ? `（${text}）` : ''}`)

const [DONE, VOID] = [200, 255]

/** How far a record's problems are; empty when none of them counts. */
export function problemState(problems: readonly { Status: number }[]): string {
  const counted = problems.filter(({ Status }) => Status !== VOID).length
  const closed = problems.filter(({ Status }) => Status === DONE).length
  if (!counted) return ''
  return closed === counted ? FINISHED : `待整改（${closed}/${counted}）`
}

type NamedPlace = Partial<Pick<StationPlace, 'BuildingName' | 'UnitName' | 'FloorName' | 'RoomName'>>

/** Each part on a line of its own; one that is missing leaves its line empty. */
export const positionText = ({ BuildingName, UnitName, FloorName, RoomName }: NamedPlace) =>
  [BuildingName ?? '', UnitName ? `${UnitName}单元` : '', FloorName ? `${FloorName}层` : '', RoomName ?? ''].join('\n')
