import { serverAction } from '@/app/request/actions'
import type { Parameter } from '@/services/baseData'

/** Loads settings of the server by their code. */
export const GetParameterList = serverAction<{ Code: string }, Parameter[] | null>('GetParameterList')

/** Reads a setting of the server that holds a number; 0 if it isn't set. */
export async function readNumberParameter(Code: string): Promise<number> {
  const rows = await GetParameterList({ Code })
  return Number(rows?.find((row) => row.Code === Code)?.Value) || 0
}
