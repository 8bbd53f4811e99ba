import { returnResultTo } from '@/components/chooser'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/**
 * Form options that reload the opener when the form is done, and when another user was faster. `done` also closes the
 * form.
 */
export function useOpenerReload() {
  const { call, parent } = useQuery({ call: 'text', parent: 'text' })
  const reload = () => {
    if (parent && call) NativeUtil.triggerIn(parent, call)
  }
  return {
    done: () => returnResultTo(parent, call, undefined),
    onTooLate: reload,
    overtaken: reload,
  }
}
