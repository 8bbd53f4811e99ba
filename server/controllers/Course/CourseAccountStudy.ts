import type { StudyRecord } from '../../../src/services/school/records'
import { action, timeWithDashes } from '../../action'
import { requireLearnPlan, saveLessonProgress } from '../../work/school/courses'

export const Create = action<StudyRecord>((call) =>
  saveLessonProgress(
    call.store,
    call.asker.account.ID,
    requireLearnPlan(call, call.content.LearnPlanID),
    call.content,
    timeWithDashes(),
  ),
)
