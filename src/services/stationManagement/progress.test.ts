import { expect, it } from 'vitest'
import {
  measuredValuesProgress,
  judgedItemsProgress,
  foundProblemsProgress,
  stationProblemProgressText,
  stationCheckProgressText,
} from './progress'

const entries = (...items: string[]) => items.map((SupervisorTypeCheckItemID) => ({ SupervisorTypeCheckItemID }))
const problems = (...states: number[]) => states.map((Status) => ({ Status }))

it.each([
  [
    'four of six items, one judged by two people',
    judgedItemsProgress(entries('a', 'b', 'c', 'd', 'b'), 6),
    '待检查（4/6）',
  ],
  ['all items', judgedItemsProgress(entries('a', 'b', 'a'), 2), '已检查'],
  ['one of eight lines that is still empty', measuredValuesProgress(Array(7), 8), '待检查（7/8）'],
  ['nothing to measure', measuredValuesProgress([], 0), '已检查'],
  ['no problems', foundProblemsProgress([]), '已检查'],
  ['nothing checked yet', null, '待检查'],
])('progress text for %s', (_name, progress, text) => expect(stationCheckProgressText(progress)).toBe(text))

it.each([
  [problems(1, 200, 255, 200), '待整改（2/3）'],
  [problems(1, 1), '待整改（0/2）'],
  [problems(200, 255), 'finish'],
  [problems(255), ''],
])('the state of problems %j is "%s"', (list, state) => expect(stationProblemProgressText(list)).toBe(state))
