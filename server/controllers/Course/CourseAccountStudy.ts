import type { StudyRecord } from '../../../src/services/school/records'
import { action, timeWithDashes } from '../../action'
import { planFor, recordStudy } from '../../work/school/courses'

export const Create = action<StudyRecord>((call) =>
  recordStudy(
    call.store,
    call.asker.account.ID,
    planFor(call, call.content.LearnPlanID),
    call.content,
    timeWithDashes(),
  ),
)
