import { newSaveLocalTime } from '@/components/form'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { type RecordStepFormOptions, type RecordStepValues, useRecordStepForm } from './seenForm'

export interface TextAndPhotoStepValues extends RecordStepValues {
  Content: string
  pics: PhotoRecord[]
}

type Options = RecordStepFormOptions<TextAndPhotoStepValues>

export interface TextAndPhotoStepOptions extends Pick<
  Options,
  | 'loadRecord'
  | 'confirmSending'
  | 'done'
  | 'leavesWithoutAsking'
  | 'onTooLate'
  | 'overtaken'
  | 'texts'
  | 'send'
  | 'queue'
> {
  /** The title of the page. If it is undefined, the kind of step is unknown, and the form can't be sent. */
  title?: string
  /** The message when a required photo is missing; without it, photos are optional. */
  noPhoto?: string | false
}

const UNKNOWN = '未知操作'

/** The form for a reply or another step with a text and photos. */
export function useTextAndPhotoStepForm({ title, noPhoto, ...options }: TextAndPhotoStepOptions) {
  NativeUtil.setNativeTitleText(title ?? UNKNOWN)
  return useRecordStepForm<TextAndPhotoStepValues>({
    values: { saveLocalTime: newSaveLocalTime(), Content: '', pics: [] },
    checks: [
      [() => title, UNKNOWN],
      [({ Content }) => Content.trim(), '请输入内容', 'Content'],
      [({ pics }) => !noPhoto || pics.length, noPhoto || '', 'pics'],
    ],
    ...options,
  })
}

export type TextAndPhotoStepForm = ReturnType<typeof useTextAndPhotoStepForm>
