import { action } from '../../action'
import { type ChangesWish, newsOf, sinceOf } from '../../company/changes'
import { without } from '../../company/lists'
import {
  createDesignProblem, designProblems, type DesignProblemWish, designTrackings, type DesignTrackingWish, doneStates,
  trackDesignProblem,
} from '../../work/designInspections'

export const right = '800119'

export const BatchCreateProblem = action<DesignProblemWish[]>(call =>
  call.content.map(wish => createDesignProblem(call, wish)))
export const BatchCreateTrack = action<DesignTrackingWish[]>(call =>
  call.content.map(wish => trackDesignProblem(call, wish)))

export const SyncCheckProblemInfoList = action<ChangesWish>(call => {
  const problems = newsOf(call, designProblems, 'ParentProjectID')
    .filter(({ IsDeleted, Status }) => !IsDeleted && !doneStates.includes(Status))
  const trackings = call.store.table(designTrackings).changedSince(sinceOf(call.content))
  return {
    CheckProblemModelList: problems.map(problem => without(problem, 'images')),
    ProblemTrackingList: trackings.map(tracking => without(tracking, 'images')),
    ProblemImagesList: [...problems, ...trackings].flatMap(({ images }) => images),
  }
})

/** The problems that are done since the last time. */
export const SyncCheckProblemDeleteInfoList = action<ChangesWish>(call =>
  newsOf(call, designProblems, 'ParentProjectID')
    .filter(({ IsDeleted, Status }) => IsDeleted || doneStates.includes(Status))
    .map(({ DesignInspectionCheckProblemID }) => DesignInspectionCheckProblemID))
