import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { returnResultTo } from './answer'

/**
 * Returns a function that sends the choice to the opener and closes this page. It also stores `left` in the session
 * storage, for openers that read the choice there.
 */
export function useReturnAndStoreResult(): (choice: unknown, left?: unknown) => void {
  const { parent, call, path, callEvent } = useQuery({ parent: 'text', call: 'text', path: 'text', callEvent: 'text' })
  return (choice, left = choice) => {
    NativeUtil.session('checkProblemSelectData', JSON.stringify(left))
    returnResultTo(path || parent, callEvent || call, choice)
  }
}
