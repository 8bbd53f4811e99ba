import { PROBLEM_STATUS } from '../checkProblems/actions'
import type { HomeCheckProblemModel } from './records'

/** What the phone and the sample server both go by: nothing here may need either of them. */

/** Those of all problems. */
export const HOUSE_STATUS = PROBLEM_STATUS

/** What can happen to a problem; the numbers are those of its records. */
export const HOUSE_STEP = {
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

/** The status after a step of the rectifying side; undefined where it stays. */
export const houseStatusAfter: Readonly<Record<number, number | undefined>> = {
  [HOUSE_STEP.REPLY]: HOUSE_STATUS.RECTIFIED,
  [HOUSE_STEP.RETURN]: HOUSE_STATUS.RETURNED,
}

type Responsible = Pick<HomeCheckProblemModel, 'RectificationID' | 'RectificationOrgID'>

/** The rectifier, and whoever belongs to his organisation. */
export const isHouseRectifier = (problem: Responsible, user: { ID: string; OrgModel: { id: string } }) =>
  problem.RectificationID === user.ID || problem.RectificationOrgID === user.OrgModel.id
