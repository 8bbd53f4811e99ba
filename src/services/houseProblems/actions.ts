import type { HomeCheckProblemModel } from './records'

/** What the phone and the sample server both go by: nothing here may need either of them. */

export const HOUSE_STATUS = {
  OPEN: 1,
  RECTIFIED: 2,
  UNASSIGNED: 3,
  CLOSED: 8,
  RETURNED: 9,
  DONE: 200,
  VOID: 255,
} as const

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

const { OPEN, RECTIFIED, UNASSIGNED, RETURNED } = HOUSE_STATUS

/** In these somebody of the building firm may still have to do with a problem. */
export const OPEN_HOUSE_STATUSES: readonly number[] = [OPEN, RECTIFIED, UNASSIGNED]

/** The status after a step of the rectifying side; undefined where it stays. */
export const houseStatusAfter: Readonly<Record<number, number | undefined>> = {
  [HOUSE_STEP.REPLY]: RECTIFIED,
  [HOUSE_STEP.RETURN]: RETURNED,
}

type Responsible = Pick<HomeCheckProblemModel, 'RectificationID' | 'RectificationOrgID'>

/** The rectifier, and whoever belongs to his organisation. */
export const isHouseRectifier = (problem: Responsible, user: { ID: string; OrgModel: { id: string } }) =>
  problem.RectificationID === user.ID || problem.RectificationOrgID === user.OrgModel.id
