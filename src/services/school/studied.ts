import { refusalOf, STATE } from '@/app/request'
import { NativeUtil } from '@/native'
import { CourseAccountStudyCreate } from './courses'
import type { StudyRecord } from './records'

const KEY = 'studiedLessons'

type Kept = Record<string, StudyRecord>

const readAll = () => NativeUtil.storage<Kept>(KEY) ?? {}

const isSettled = (error: unknown) => refusalOf(error)?.State === STATE.REFUSED

/** Tells the server again of lessons that were watched to their end, until it has taken that; answers whether it took any. */
export async function sendStudied(): Promise<boolean> {
  let hasSent = false
  for (const [name, record] of Object.entries(readAll())) {
    const isTaken = await CourseAccountStudyCreate(record).then(
      () => true,
      (error: unknown) => isSettled(error) && null,
    )
    if (isTaken === false) break
    hasSent ||= isTaken === true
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
