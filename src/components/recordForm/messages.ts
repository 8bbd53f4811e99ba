import { refusalOf } from '@/app/request'
import { NativeUtil } from '@/native'
import { digest } from '@/native/transfers/onTheWay'
import type { StepValues } from './stepForm'

/** In ms. Later on, the same words are meant once more. */
const FRESH = 3_600_000
const KEY = 'unansweredMessage'

interface Unanswered {
  contents: string
  saveLocalTime: string
  time: number
}

type Send<Given extends unknown[]> = (values: StepValues, ...given: Given) => Promise<unknown>

/**
 * A message without an answer may have arrived. Entered anew in the same words it goes under the same key, so that it
 * stands there once. `about` is the record. Not for steps that change it, which may come again after somebody else's.
 */
export const sameMessageOnce =
  <Given extends unknown[]>(about: string, send: Send<Given>): Send<Given> =>
  async (values, ...given) => {
    // The same few words are said of one photo after another.
    const photos = await Promise.all(values.pics.map(({ source = '' }) => digest(source).catch(() => source)))
    const contents = JSON.stringify([about, values.Content.trim(), photos])
    const last = NativeUtil.storage<Unanswered>(KEY)
    const isSame = last?.contents === contents && Date.now() - last.time < FRESH
    const saveLocalTime = isSame ? last.saveLocalTime : values.saveLocalTime
    NativeUtil.storage(KEY, { contents, saveLocalTime, time: Date.now() })
    try {
      await send({ ...values, saveLocalTime }, ...given)
      NativeUtil.storage(KEY, null)
    } catch (error) {
      if (refusalOf(error)) NativeUtil.storage(KEY, null)
      throw error
    }
  }
