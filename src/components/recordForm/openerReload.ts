import { answerTo } from '@/components/chooser'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** How a form that changes a problem ends: the page that opened it loads anew, also when somebody else was faster. */
export function useOpenerReload() {
  const { call, parent } = useQuery({ call: 'text', parent: 'text' })
  const reload = () => {
    if (parent && call) NativeUtil.triggerIn(parent, call)
  }
  return {
    done: () => answerTo(parent, call, undefined),
    tooLate: reload,
    overtaken: reload,
  }
}
