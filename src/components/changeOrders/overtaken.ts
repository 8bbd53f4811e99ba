import { showAndLogFailure } from '@/app/errorLog'
import { reportRecordChange } from '@/app/recordChange'
import { hasLostApprovalTurn } from '@/services/workflow/happenings'

export const createApprovalFailureHandler =
  (id: string, reload: () => void) =>
  async (error: unknown): Promise<false> => {
    showAndLogFailure(error)
    if (await hasLostApprovalTurn(id, error)) {
      reload()
      reportRecordChange(id)
    }
    return false
  }
