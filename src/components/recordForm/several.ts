import { SeveralOvertaken } from '@/sync/seen'
import { UserError } from '@/utils/userError'

/**
 * Of problems that were ticked in a list, those that others have dealt with since are no part of the next try. Takes the
 * failure, and passes it on; `reload` is for the list.
 */
export const leaveOutOvertaken =
  (values: { CheckProblemIDList: string[] }, reload: () => void) =>
  (error: unknown): never => {
    if (!(error instanceof SeveralOvertaken)) throw error
    const gone = error.records.map(({ id }) => id)
    values.CheckProblemIDList = values.CheckProblemIDList.filter((id) => !gone.includes(id))
    reload()
    if (!values.CheckProblemIDList.length) throw error
    throw new UserError(`${error.message}。其余问题可再次提交`, { cause: error })
  }
