import { action } from '@/app/request/actions'
import type { Parameter } from '@/services/baseData'

/** Settings of the server, by their codes. */
export const GetParameterList = action<{ Code: string }, Parameter[] | null>('GetParameterList')

/** The number that a setting holds; 0 where it isn't set. */
export async function parameterNumber(Code: string): Promise<number> {
  const rows = await GetParameterList({ Code })
  return Number(rows?.find((row) => row.Code === Code)?.Value) || 0
}
