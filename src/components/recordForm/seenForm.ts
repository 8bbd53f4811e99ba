import { type FormOptions, newSaveTime, useForm } from '@/components/form'
import { useQuery } from '@/router/query'
import { useOthersStep } from './news'

export interface SeenValues {
  /** Identifies the step through every attempt to send it. */
  saveLocalTime: string
  /** Names what the page behind has shown of the record: the step is taken on that. */
  seen?: string
}

export interface SeenFormOptions<Values extends SeenValues> extends FormOptions<Values> {
  /** The page behind shows less than the record has by now. */
  overtaken?: () => void
}

/** A form that moves a record on. Where somebody else has done so meanwhile, it shows that as `news`, and keeps what was entered. */
export function useSeenForm<Values extends SeenValues>({ overtaken, ...options }: SeenFormOptions<Values>) {
  const { seen } = useQuery({ seen: 'text' })
  const { news, noticing } = useOthersStep((last) => {
    // What he sends now is another decision.
    Object.assign(form.values, { seen: last, saveLocalTime: newSaveTime() })
    overtaken?.()
  })
  const form = useForm<Values>({
    isStep: true,
    ...options,
    values: { ...options.values, seen },
    send: (...step) => noticing(options.send(...step)),
  })
  return Object.assign(form, { news })
}
