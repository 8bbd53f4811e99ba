import { refusalOf } from '@/app/request'
import { answerTo } from '@/components/chooser'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** How a form that changes a problem ends: the page that opened it loads anew, also when somebody else was faster. */
export function useOpenerReload() {
  const { call, parent } = useQuery({ call: 'text', parent: 'text' })
  return {
    done: () => answerTo(parent, call, undefined),
    tooLate: () => { if (parent && call) NativeUtil.triggerIn(parent, call) },
  }
}

/** Whoever is refused, since somebody else was faster, finds the record as it is now when he goes back. Takes the failure, and passes it on. */
export function useRefusalReload() {
  const { tooLate } = useOpenerReload()
  return (error: unknown): never => {
    if (refusalOf(error)) tooLate()
    throw error
  }
}
