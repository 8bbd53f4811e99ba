import { action } from '../../action'
import { type ChangesWish, newsOf } from '../../company/changes'
import { checkProblemFigures } from '../../figures/areas'
import { report } from '../../figures/report'
import {
  checkProblems, concerns, createProblem, openStates, problemTrackings, type ProblemTracking, type ProblemWish, trackingAnswer, trackProblem,
  type TrackingWish,
} from '../../work/checkProblems'

export const BatchCreate = action<ProblemWish[]>(call => call.content.map(wish => createProblem(call, wish)))

const step = (from: readonly number[], status?: number) =>
  action<TrackingWish>(call => trackProblem(call, call.content, from, status))

export const Communication = step(openStates)
export const PendingRetest = step([1], 2)
export const SalesItems = step([2], 200)
export const NoSalesItems = step([2], 1)
export const Invalid = step(openStates, 255)

/** The open problems that concern the asker, with all that happened to them. */
export const SynchronizeAuthCheckProblemList = action<ChangesWish>(call => {
  const steps = new Map<string, ProblemTracking[]>()
  for (const step of call.store.table(problemTrackings).all()) {
    steps.set(step.CheckProblemID, [...(steps.get(step.CheckProblemID) ?? []), step])
  }
  return newsOf(call, checkProblems, 'ProID')
    .filter(problem => !problem.IsDeleted && openStates.includes(problem.Status) && concerns(call, problem))
    .map(({ images, ...CheckProblemModel }) => ({
      CheckProblemModel, ImgFileList: images,
      ProblemTrackingList: (steps.get(CheckProblemModel.CheckProblemID) ?? []).map(trackingAnswer),
    }))
})

/** Those that are done, or have passed to others, since the last time. */
export const SynchronizeMyCompleteCheckProblemList = action<ChangesWish>(call =>
  newsOf(call, checkProblems, 'ProID')
    .filter(problem => problem.IsDeleted || !openStates.includes(problem.Status) || !concerns(call, problem))
    .map(({ CheckProblemID }) => ({ CheckProblemID })))

export const GetCheckProblemReportStatistics = report('800705', call => {
  const { count, rate, overdue } = checkProblemFigures(call)
  return { CheckProblemCount: count, OnTimeRate: rate, OverdueCount: overdue }
})
export const GetCheckProblemInfo = GetCheckProblemReportStatistics
