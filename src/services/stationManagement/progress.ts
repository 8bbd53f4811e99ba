import { type ConstructionEntry, CHECKS_FINISHED, type CheckProgress } from './records'

const progress = (done: number, total: number): string => (done === total ? CHECKS_FINISHED : `${done}/${total}`)

/** How many items were judged: "2/5", or `CHECKS_FINISHED` for all. An item with several verdicts counts once. */
export const judgedItemsProgress = (
  entries: readonly Pick<ConstructionEntry, 'SupervisorTypeCheckItemID'>[],
  total: number,
) => progress(new Set(entries.map(({ SupervisorTypeCheckItemID: item }) => item)).size, total)

export const measuredValuesProgress = (values: readonly unknown[], total: number) => progress(values.length, total)

export const foundProblemsProgress = (problems: readonly unknown[]) =>
  problems.length ? String(problems.length) : CHECKS_FINISHED

export const areStationChecksFinished = (text?: CheckProgress) => text === CHECKS_FINISHED

export const stationCheckProgressText = (text?: CheckProgress) =>
  areStationChecksFinished(text) ? '已检查' : `待检查${text ? `（${text}）` : ''}`

const [CLOSED, VOID] = [200, 255]

/** "待整改（1/2）", or `CHECKS_FINISHED` if all problems are closed; "" without problems. Void ones don't count. */
export function stationProblemProgressText(problems: readonly { Status: number }[]): string {
  const counted = problems.filter(({ Status }) => Status !== VOID).length
  const closed = problems.filter(({ Status }) => Status === CLOSED).length
  if (!counted) return ''
  return closed === counted ? CHECKS_FINISHED : `待整改（${closed}/${counted}）`
}

export { problemPlaceInLines } from '../checkProblems/places'
