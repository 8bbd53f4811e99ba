import { type FormOptions, newSaveTime, useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { useQuery } from '@/router/query'
import { sameMessageOnce } from './messages'
import { useNews } from './news'

export interface StepValues {
  /** Identifies the step through every attempt to send it. */
  saveLocalTime: string
  Content: string
  pics: PhotoRecord[]
  /** Names what the page behind has shown of the record: the step is taken on that. */
  seen?: string
}

export interface StepOptions extends Pick<FormOptions<StepValues>, 'start' | 'agree' | 'done' | 'free' | 'tooLate' | 'texts' | 'send' | 'queue'> {
  /** Of the page; undefined for a kind that the record doesn't know. */
  title?: string
  /** Said where a photo is missing; without it the step needs none. */
  noPhoto?: string | false
  /** The record, where the step says something to it and changes nothing else. */
  messageTo?: string | false
  /** The page behind shows less than the record has by now. */
  overtaken?: () => void
}

const UNKNOWN = '未知操作'

/** What a person says to a record, and so moves it on. Where somebody else has done so meanwhile, the form shows it as `news`. */
export function useStepForm({ title, noPhoto, messageTo, overtaken, ...options }: StepOptions) {
  NativeUtil.setNativeTitleText(title ?? UNKNOWN)
  const { seen } = useQuery({ seen: 'text' })
  const { news, noticing } = useNews((last) => {
    // What he sends now is another decision.
    Object.assign(form.values, { seen: last, saveLocalTime: newSaveTime() })
    overtaken?.()
  })
  const send: StepOptions['send'] = (...step) => noticing(options.send(...step))
  const form = useForm<StepValues>({
    isStep: true,
    values: { saveLocalTime: newSaveTime(), Content: '', pics: [], seen },
    checks: [
      [() => title, UNKNOWN],
      [({ Content }) => Content.trim(), '请输入内容'],
      [({ pics }) => !noPhoto || pics.length, noPhoto || '', '照片'],
    ],
    ...options,
    send,
    ...(messageTo && {
      send: sameMessageOnce(messageTo, send), queue: options.queue && sameMessageOnce(messageTo, options.queue),
    }),
  })
  return Object.assign(form, { news })
}

export type StepForm = ReturnType<typeof useStepForm>
