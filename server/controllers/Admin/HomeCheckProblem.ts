import { action } from '../../action'
import { type HomeTrackingWish, trackHomeProblem } from '../../work/homeProblems'

const step = (from: readonly number[], status?: number) =>
  action<HomeTrackingWish>(call => trackHomeProblem(call, call.content, from, status))

export const Communication = step([1, 2, 3])
export const PendingRetest = step([1], 2)
export const GoBack = step([1], 9)
