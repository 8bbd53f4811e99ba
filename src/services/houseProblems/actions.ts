import { PROBLEM_STATUS } from '../checkProblems/actions'
import type { HomeCheckProblemModel } from './records'

// Phone and sample server share this file: import nothing here that runs only on one of them.

/** House problems have the same statuses as problems of the daily inspection. */
export const HOUSE_PROBLEM_STATUS = PROBLEM_STATUS

/** Steps on a house problem, by their numbers in `HomeProblemTrackingType`. */
export const HOUSE_PROBLEM_STEP = {
  CREATE: 1,
  FEEDBACK: 2,
  REPLY: 3,
  AGREE: 4,
  DISAGREE: 5,
  VOID: 6,
  RETURN: 7,
  CLOSE: 8,
  ASSIGN: 9,
  WAIT: 10,
  REVOKE: 11,
} as const

/** The problem's status after a step of its rectifier; undefined when the step doesn't change it. */
export const houseStatusAfterStep: Readonly<Record<number, number | undefined>> = {
  [HOUSE_PROBLEM_STEP.REPLY]: HOUSE_PROBLEM_STATUS.RECTIFIED,
  [HOUSE_PROBLEM_STEP.RETURN]: HOUSE_PROBLEM_STATUS.RETURNED,
}

type Responsible = Pick<HomeCheckProblemModel, 'RectificationID' | 'RectificationOrgID'>

/** True for the problem's rectifier, and for every user of his organisation. */
export const isHouseRectifier = (problem: Responsible, user: { ID: string; OrgModel: { id: string } }) =>
  problem.RectificationID === user.ID || problem.RectificationOrgID === user.OrgModel.id
