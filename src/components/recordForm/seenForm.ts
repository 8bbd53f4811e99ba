import { type FormOptions, newSaveLocalTime, useForm } from '@/components/form'
import { useQuery } from '@/router/query'
import { useStepOfAnotherUser } from './news'

export interface RecordStepValues {
  /** Identifies the step: if sending is repeated after a lost response, the server stores the step only once. */
  saveLocalTime: string
  /**
   * Id of the last event that the user has seen in the record. The step isn't sent if another user has added a newer
   * one.
   */
  seen?: string
}

export interface RecordStepFormOptions<Values extends RecordStepValues> extends FormOptions<Values> {
  /** Called when another user has changed the record, to reload the page that shows it. */
  overtaken?: () => void
}

/**
 * The form for a step on a record. If another user has changed the record meanwhile, the step isn't sent: `news` shows
 * the change, and the form keeps its values.
 */
export function useRecordStepForm<Values extends RecordStepValues>({
  overtaken,
  ...options
}: RecordStepFormOptions<Values>) {
  const { seen } = useQuery({ seen: 'text' })
  const { news, noticing } = useStepOfAnotherUser((last) => {
    // Gives the next attempt a new key: the user now knows of the other user's change, so it is a new step.
    Object.assign(form.values, { seen: last, saveLocalTime: newSaveLocalTime() })
    overtaken?.()
  })
  const form = useForm<Values>({
    renewsKeyAfterRefusal: true,
    ...options,
    values: { ...options.values, seen },
    send: (...step) => noticing(options.send(...step)),
  })
  return Object.assign(form, { news })
}
