import { newSaveTime } from '@/components/form'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { sameMessageOnce } from './messages'
import { type SeenFormOptions, type SeenValues, useSeenForm } from './seenForm'

export interface StepValues extends SeenValues {
  Content: string
  pics: PhotoRecord[]
}

type Options = SeenFormOptions<StepValues>

export interface StepOptions extends Pick<
  Options,
  'start' | 'agree' | 'done' | 'free' | 'tooLate' | 'overtaken' | 'texts' | 'send' | 'queue'
> {
  /** Of the page; undefined for a kind that the record doesn't know. */
  title?: string
  /** Said where a photo is missing; without it the step needs none. */
  noPhoto?: string | false
  /** The record, where the step says something to it and changes nothing else. */
  messageTo?: string | false
}

const UNKNOWN = '未知操作'

/** What a person says to a record, and so moves it on. */
export function useStepForm({ title, noPhoto, messageTo, ...options }: StepOptions) {
  NativeUtil.setNativeTitleText(title ?? UNKNOWN)
  return useSeenForm<StepValues>({
    values: { saveLocalTime: newSaveTime(), Content: '', pics: [] },
    checks: [
      [() => title, UNKNOWN],
      [({ Content }) => Content.trim(), '请输入内容', 'Content'],
      [({ pics }) => !noPhoto || pics.length, noPhoto || '', 'pics'],
    ],
    ...options,
    ...(messageTo && {
      send: sameMessageOnce(messageTo, options.send),
      queue: options.queue && sameMessageOnce(messageTo, options.queue),
    }),
  })
}

export type StepForm = ReturnType<typeof useStepForm>
