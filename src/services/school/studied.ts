import { refusalOf, STATE } from '@/app/request'
import { NativeUtil } from '@/native'
import { CourseAccountStudyCreate } from './courses'
import type { StudyRecord } from './records'

const KEY = 'studiedLessons'

type Kept = Record<string, StudyRecord>

const readAll = () => NativeUtil.storage<Kept>(KEY) ?? {}

/** Tells the server again of lessons that were watched to their end, until it has taken that; answers whether it took any. */
export async function sendStudied(): Promise<boolean> {
  let hasSent = false
  for (const [name, record] of Object.entries(readAll())) {
    const failure = await CourseAccountStudyCreate(record).then(
      () => null,
      (error: unknown) => error,
    )
    const refusal = refusalOf(failure)
    if (failure && !refusal) break
    // One that the server can't take yet doesn't hold up the others.
    if (refusal && refusal.State !== STATE.REFUSED) continue
    hasSent ||= !failure
    const { [name]: gone, ...rest } = readAll()
    if (gone) NativeUtil.storage(KEY, rest)
  }
  return hasSent
}

/** The end of a lesson: lost, it would have to be watched once more. */
export async function tellStudied(record: StudyRecord): Promise<void> {
  NativeUtil.storage(KEY, { ...readAll(), [`${record.LearnPlanID} ${record.CourseDetailsID}`]: record })
  await sendStudied()
}
