import { refusalOf, RESPONSE_STATE } from '@/app/request'
import { NativeUtil } from '@/native'
import { CourseAccountStudyCreate } from './courses'
import type { StudyRecord } from './records'

const KEY = 'studiedLessons'

type Kept = Record<string, StudyRecord>

const readAll = () => NativeUtil.storage<Kept>(KEY) ?? {}

/** Reports the finished lessons that the phone has saved. Returns true if the server has accepted at least one. */
export async function reportFinishedLessons(): Promise<boolean> {
  let hasSent = false
  for (const [name, record] of Object.entries(readAll())) {
    const failure = await CourseAccountStudyCreate(record, { saveLocalTime: name }).then(
      () => null,
      (error: unknown) => error,
    )
    const refusal = refusalOf(failure)
    if (failure && !refusal) break
    // After a server error this lesson is reported again next time; the others are still sent now.
    if (refusal && refusal.State !== RESPONSE_STATE.REFUSED) continue
    hasSent ||= !failure
    const { [name]: gone, ...rest } = readAll()
    if (gone) NativeUtil.storage(KEY, rest)
  }
  return hasSent
}

/**
 * Saves the finished lesson on the phone before reporting it. Otherwise the user would have to watch the lesson again
 * after a lost report.
 */
export async function saveAndReportFinishedLesson(record: StudyRecord): Promise<void> {
  NativeUtil.storage(KEY, { ...readAll(), [`${record.LearnPlanID} ${record.CourseDetailsID}`]: record })
  await reportFinishedLessons()
}
