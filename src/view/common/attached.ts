import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** The contract whose records are on offer, and those that the page below has attached so far. */
export function useAttached<T>(): { IncContractID: string; earlier: T[] } {
  const { IncContractID, session } = useQuery({ IncContractID: 'text', session: 'text' })
  return { IncContractID, earlier: (session ? NativeUtil.session<T[]>(session) : null) ?? [] }
}
