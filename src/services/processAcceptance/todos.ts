import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { noteAcceptedRecordChanges } from '@/sync/changedHere'
import { recordTimeInMs, sortedBy, logHandledError } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { acceptanceDrafts } from './form'
import type { AcceptanceImage, AcceptanceModel, AcceptanceSite } from './records'
import { ACCEPTANCE_STATUS } from './rules'

/** The phone's copy of an acceptance, stored by the synchronisation. */
export type StoredAcceptance = AcceptanceModel & {
  ProcessAcceptanceID: string
  CreateTime: string
  UpdateTime: string
  fristImg?: AcceptanceImage | null
}

const MODELS = 't_process_ProcessAcceptanceModel'

const logAndReturnNothing = (error: unknown) => {
  logHandledError(error, '/acceptanceList')
  return []
}

/** Address of the small picture that the phone has stored for an acceptance; "" if there is none. */
export async function findStoredAcceptancePicture({ fristImg }: Pick<StoredAcceptance, 'fristImg'>): Promise<string> {
  const [found] = await NativeUtil.findImageSource(fristImg?.FileUrl)
  return found ? NativeUtil.transformUriToPlusLocal(found.thumbnail) : ''
}

/**
 * The acceptances that wait for the user's decision, and the rejected ones for which he can apply again, from the
 * phone's copies. The last changed ones come first.
 */
export async function readAcceptanceTodos(userId: string): Promise<StoredAcceptance[]> {
  const projects = await DBUtils.sql.select<{ ProID: string }>('t_projects_Synchronize').catch(logAndReturnNothing)
  if (!projects.length) return []
  const ProID = projects.map((project) => project.ProID)
  const { WAITING, REJECTED } = ACCEPTANCE_STATUS
  const waiting = [
    { Status: WAITING, AcceptanceAccountStr: userId },
    { Status: REJECTED, CreaterID: userId },
  ]
  const found = await Promise.all(
    waiting.map((wish) => DBUtils.sql.select<StoredAcceptance>(MODELS, { ProID, ...wish }).catch(logAndReturnNothing)),
  )
  return sortedBy(found.flat(), ({ UpdateTime }) => -recordTimeInMs(UpdateTime))
}

/** Finds the draft on this phone for an acceptance that the server has. */
export const findDraftOfAcceptance = async (ID: string) =>
  (await acceptanceDrafts.find({ ID }).catch(logAndReturnNothing))[0]

/**
 * Returns the id of an acceptance for which this phone has a draft, by its process item and place; null if there is none.
 */
export async function findAcceptanceIdInDrafts(
  ProcessAcceptanceItemID: string,
  place: Partial<AcceptanceSite>,
): Promise<string | null> {
  const isPlace = (site: AcceptanceSite) =>
    Object.entries(place).every(([field, id]) => (site[field as keyof AcceptanceSite] ?? NO_ID) === id)
  const drafts = await acceptanceDrafts.find().catch(logAndReturnNothing)
  const found = drafts.find(
    ({ ID, ProcessAcceptanceModel: model, ProcessAcceptanceSiteList: sites }) =>
      ID && model.ProcessAcceptanceItemID === ProcessAcceptanceItemID && sites.some(isPlace),
  )
  return found?.ID ?? null
}

/**
 * Updates the phone's copy after the user's step, so that his to-dos are right before the next synchronisation. Deletes
 * the copy if the server's response, `changed`, doesn't contain the acceptance.
 */
export async function updateAcceptanceCopy(
  ProcessAcceptanceID: string | null,
  changed: Partial<AcceptanceModel> | null | undefined,
) {
  if (!ProcessAcceptanceID) return
  noteAcceptedRecordChanges(ProcessAcceptanceID)
  const { Status, AcceptanceAccountStr, UpdateTime } = changed ?? {}
  if (Status === undefined) return deleteAcceptanceCopy(ProcessAcceptanceID)
  const fields = { Status, AcceptanceAccountStr, UpdateTime }
  await DBUtils.sql.update(MODELS, fields, { ProcessAcceptanceID }).catch(logAndReturnNothing)
}

/** Deletes the phone's copy of an acceptance that may have changed. The next synchronisation brings a new copy. */
export const deleteAcceptanceCopy = (ProcessAcceptanceID: string) =>
  DBUtils.sql.delete(MODELS, { ProcessAcceptanceID }).catch(logAndReturnNothing)
