import { logFailure } from '@/app/failureLog'
import { hasLostTurn } from '@/services/workflow/happenings'

export const reloadIfOvertaken =
  (id: string, reload: () => void) =>
  async (error: unknown): Promise<false> => {
    logFailure(error)
    if (await hasLostTurn(id, error)) reload()
    return false
  }
