import { logFailure } from '@/app/failureLog'
import { newSaveTime } from '@/components/form'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import type { RefusedStep } from '@/sync/tracking'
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
  /** Finds what the server has turned down of this step: nobody has to write it and take its photos once more. */
  refused?: () => Promise<RefusedStep | undefined>
}

const UNKNOWN = '未知操作'

type Send<Given extends unknown[]> = (values: StepValues, ...given: Given) => Promise<unknown>

/** The form begins with what was turned down, which is over once it has been sent anew. */
function takeAnew(
  refused: NonNullable<StepOptions['refused']>,
  { send, queue }: Pick<Options, 'send' | 'queue'>,
): Pick<Options, 'start' | 'send' | 'queue'> {
  let earlier: RefusedStep | undefined
  const ending =
    <Given extends unknown[]>(post: Send<Given>): Send<Given> =>
    async (...step) => {
      await post(...step)
      await earlier?.forget().catch(logFailure)
    }
  return {
    async start() {
      earlier = (await refused().catch(logFailure)) ?? undefined
      return earlier && { Content: earlier.Content, pics: earlier.pics }
    },
    send: ending(send),
    queue: queue && ending(queue),
  }
}

/** What a person says to a record, and so moves it on. */
export function useStepForm({ title, noPhoto, messageTo, refused, ...given }: StepOptions) {
  NativeUtil.setNativeTitleText(title ?? UNKNOWN)
  const options = { ...given, ...(refused && takeAnew(refused, given)) }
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
