import { showAndLogFailure } from '@/app/errorLog'
import { hasLostTurn } from '@/services/workflow/happenings'

export const reloadIfTurnIsOver =
  (id: string, reload: () => void) =>
  async (error: unknown): Promise<false> => {
    showAndLogFailure(error)
    if (await hasLostTurn(id, error)) reload()
    return false
  }
