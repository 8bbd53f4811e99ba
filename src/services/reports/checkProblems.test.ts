/*
 * Checks how `rowWithProblemRates` merges counts and rounds rates, with rows that differ from
 * `none` in a few fields.
 */
import { expect, it } from 'vitest'
import { rowWithProblemRates } from './checkProblems'

const none = {
  CheckProblemCount: 0,
  OverdueCount: 0,
  GroupInspectionCount: 0,
  GroupInspectionOverdueCount: 0,
  RegionInspectionCount: 0,
  RegionInspectionOverdueCount: 0,
  DailyCheckProblemCount: 0,
  DailyCheckProblemOverdueCount: 0,
  ProjectInspectionCount: 0,
  ProjectInspectionOverdueCount: 0,
}

// 5 of 8 problems on time are 62.5 percent, which becomes 63. Project and daily inspections are
// added before the rate is taken: 2 of 3 give 67. Text must be added as numbers, since "3" + "2"
// would otherwise be "32"; with 1 of 5 overdue the rate is 80.
it.each([
  ['the rates of a row without problems are 0', {}, { Percentage1: 0, Percentage4: 0 }],
  ['a rate of 62.5 percent is rounded up', { CheckProblemCount: 8, OverdueCount: 3 }, { Percentage1: 63 }],
  [
    'inspections of the project count with the daily ones',
    { ProjectInspectionCount: 3, ProjectInspectionOverdueCount: 1 },
    { DailyCheckProblemCount: 3, DailyCheckProblemOverdueCount: 1, Percentage4: 67 },
  ],
  [
    'counts that the server leaves out are 0',
    { CheckProblemCount: 5, OverdueCount: undefined, DailyCheckProblemCount: 3, ProjectInspectionCount: undefined },
    { Percentage1: 100, DailyCheckProblemCount: 3, Percentage4: 100 },
  ],
  [
    'counts that come as text are numbers',
    { DailyCheckProblemCount: '3', ProjectInspectionCount: '2', ProjectInspectionOverdueCount: '1' },
    { DailyCheckProblemCount: 5, Percentage4: 80 },
  ],
])('%s', (_, counts, expected) => {
  // The cast lets cases pass undefined and text, which the type of the counts rules out.
  expect(rowWithProblemRates({ ...none, ...counts } as typeof none)).toMatchObject(expected)
})
