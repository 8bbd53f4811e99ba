import { showAndLogFailure } from '@/app/errorLog'
import { reloadRecordOnAllPages } from '@/app/recordChange'
import { hasLostApprovalTurn } from '@/services/workflow/happenings'

export const createApprovalFailureHandler =
  (id: string) =>
  async (error: unknown): Promise<false> => {
    showAndLogFailure(error)
    if (await hasLostApprovalTurn(id, error)) reloadRecordOnAllPages(id)
    return false
  }
