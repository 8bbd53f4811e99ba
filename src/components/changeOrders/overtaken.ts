import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { WorkFlowGetCommonInfos } from '@/services/workflow'

/**
 * What the server refuses before a decision stays in the page, where it can be put right; unless the user has lost the turn
 * meanwhile, on another phone or by another hand: then he sees how the document stands now.
 */
export const reloadIfOvertaken =
  (id: string, reload: () => void) =>
  async (error: unknown): Promise<false> => {
    logFailure(error)
    const infos = refusalOf(error) && (await WorkFlowGetCommonInfos(id).catch(logFailure))
    if (infos?.WorkFlow && infos.WorkFlow.CurrentAccountID !== signedInUser()?.ID) reload()
    return false
  }
