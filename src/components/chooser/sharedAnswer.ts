import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { answerTo } from './answer'

/** Answers the page that asked. One that hears a bare event reads `left` in the shared storage, and takes it away. */
export function useSharedAnswer(): (choice: unknown, left?: unknown) => void {
  const { parent, call, path, callEvent } = useQuery({ parent: 'text', call: 'text', path: 'text', callEvent: 'text' })
  return (choice, left = choice) => {
    NativeUtil.session('checkProblemSelectData', JSON.stringify(left))
    answerTo(path || parent, callEvent || call, choice)
  }
}
