import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { noteChanged } from '@/sync/changedHere'
import { momentOf, sortedBy, Utils } from '@/utils'
import { acceptanceDrafts } from './form'
import type { AcceptanceImage, AcceptanceModel } from './records'
import { ACCEPTANCE_STATUS } from './rules'

/** An acceptance that the synchronisation has brought. */
export type StoredAcceptance = AcceptanceModel & {
  ProcessAcceptanceID: string
  CreateTime: string
  UpdateTime: string
  fristImg?: AcceptanceImage | null
}

const MODELS = 't_process_ProcessAcceptanceModel'

const orNothing = (error: unknown) => {
  Utils.showErrorTips(error, '/acceptanceList')
  return []
}

/** The projects whose business data is on the phone. */
export const synchronisedProjects = async (): Promise<string[]> =>
  (await DBUtils.sql.select<{ ProID: string }>('t_projects_Synchronize').catch(orNothing)).map(({ ProID }) => ProID)

/** The phone's own copy; empty where it has none. */
export async function storedPicture({ fristImg }: Pick<StoredAcceptance, 'fristImg'>): Promise<string> {
  const [found] = await NativeUtil.findImageSource(fristImg?.FileUrl)
  return found ? NativeUtil.transformUriToPlusLocal(found.thumbnail) : ''
}

/** What waits for the user's decision, and what he may apply for again: the newest first. */
export async function acceptanceTodos(ProID: readonly string[], userId: string) {
  const { WAITING, REJECTED } = ACCEPTANCE_STATUS
  const waiting = [
    { Status: WAITING, AcceptanceAccountStr: userId },
    { Status: REJECTED, CreaterID: userId },
  ]
  const found = await Promise.all(
    waiting.map((wish) =>
      DBUtils.sql.select<StoredAcceptance>(MODELS, { ProID: [...ProID], ...wish }).catch(orNothing),
    ),
  )
  return sortedBy(found.flat(), ({ UpdateTime }) => -momentOf(UpdateTime))
}

/** What the user has begun for an acceptance that the server has. */
export const draftOfAcceptance = async (ID: string) => (await acceptanceDrafts.find({ ID }).catch(orNothing))[0]

/** The phone's copy follows what was done here, so that the acceptance leaves what waits for the user at once. */
export async function followStep(step: Partial<AcceptanceModel> | null | undefined) {
  const { ProcessAcceptanceID, Status, AcceptanceAccountStr, UpdateTime } = step ?? {}
  if (!ProcessAcceptanceID) return
  noteChanged(ProcessAcceptanceID)
  const fields = { Status, AcceptanceAccountStr, UpdateTime }
  await DBUtils.sql.update(MODELS, fields, { ProcessAcceptanceID }).catch(orNothing)
}

/** Somebody else was faster: what the phone knows is out of date until the next synchronisation. */
export const forgetCopy = (ProcessAcceptanceID: string) =>
  DBUtils.sql.delete(MODELS, { ProcessAcceptanceID }).catch(orNothing)
