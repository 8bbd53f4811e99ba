import { newSaveTime } from '@/components/form'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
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
}

const UNKNOWN = '未知操作'

/** What a person says to a record, and so moves it on. */
export function useStepForm({ title, noPhoto, ...options }: StepOptions) {
  NativeUtil.setNativeTitleText(title ?? UNKNOWN)
  return useSeenForm<StepValues>({
    values: { saveLocalTime: newSaveTime(), Content: '', pics: [] },
    checks: [
      [() => title, UNKNOWN],
      [({ Content }) => Content.trim(), '请输入内容', 'Content'],
      [({ pics }) => !noPhoto || pics.length, noPhoto || '', 'pics'],
    ],
    ...options,
  })
}

export type StepForm = ReturnType<typeof useStepForm>
