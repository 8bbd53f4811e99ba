import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** Reads from the opener the contract whose records can be chosen, and the records that are attached already. */
export function readAttachedRecordsFromOpener<T>(): { IncContractID: string; earlier: T[] } {
  const { IncContractID, session } = useQuery({ IncContractID: 'text', session: 'text' })
  return { IncContractID, earlier: (session ? NativeUtil.session<T[]>(session) : null) ?? [] }
}
