import type { StudyRecord } from '../../../src/services/school/records'
import { action, timeWithDashes } from '../../action'
import { requireLearnPlan, recordStudy } from '../../work/school/courses'

export const Create = action<StudyRecord>((call) =>
  recordStudy(
    call.store,
    call.asker.account.ID,
    requireLearnPlan(call, call.content.LearnPlanID),
    call.content,
    timeWithDashes(),
  ),
)
