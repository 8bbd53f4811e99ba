import { pictureWithThumbnail } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { NativeUtil } from '@/native'
import { readFromServerOrPhone } from '@/services/lastAnswers'
import {
  type AcceptanceLogEntry,
  addUnsentPointResults,
  type ApplicationChoice,
  emptyAcceptance,
  findDraftOfAcceptance,
  type AcceptanceFormPoint,
  type AcceptanceFormRecord,
  ACCEPTANCE_LOG_TYPE,
  ACCEPTANCE_FORM_MODE,
  type AcceptanceFormMode,
  acceptanceFormModeFor,
  newAcceptanceApplication,
  checkPointsOfDraft,
  type PointResult,
  fetchProcessAcceptance,
  readAcceptanceDraft,
  readAcceptanceCheckPoints,
} from '@/services/processAcceptance'
import { currentProject } from '@/services/projects'
import { parseRecordTime } from '@/utils'

const HAND_OVER = 'selectProcessAcceptance'

export interface OpenedAcceptance {
  record: AcceptanceFormRecord
  points: AcceptanceFormPoint[]
  mode: AcceptanceFormMode
  ID: string | null
  /** Key of the opened draft. It is a time, which the list of drafts shows as the date. */
  saveLocalTime?: string | number
}

async function begin(): Promise<OpenedAcceptance> {
  const wish = NativeUtil.session<ApplicationChoice>(HAND_OVER)
  NativeUtil.session(HAND_OVER, null)
  const record = wish ? newAcceptanceApplication(wish, currentProject()) : emptyAcceptance()
  const points = await readAcceptanceCheckPoints(record.ProcessAcceptanceModel.ProcessAcceptanceItemID)
  return {
    record,
    mode: ACCEPTANCE_FORM_MODE.NEW,
    ID: null,
    points: points.map((point) => ({ ...point, list: [], ImgList: [], Directions: null })),
  }
}

async function reopen(saveLocalTime: string): Promise<OpenedAcceptance> {
  const draft = await readAcceptanceDraft(saveLocalTime)
  const model = draft.ProcessAcceptanceModel
  const points = await readAcceptanceCheckPoints(model.ProcessAcceptanceItemID)
  return {
    record: draft,
    points: checkPointsOfDraft(points, draft),
    ID: draft.ID || null,
    saveLocalTime: draft.saveLocalTime,
    mode: acceptanceFormModeFor(model, signedInUser()?.ID ?? '', ACCEPTANCE_FORM_MODE.NEW),
  }
}

/** Returns the kind of step in which a result was given: the step by the same user at the same time. */
const kindOf = ({ CreaterID, CreateTime }: PointResult, steps: readonly AcceptanceLogEntry[]) =>
  steps.find(
    (step) =>
      step.CreaterID === CreaterID &&
      parseRecordTime(step.CreateTime).getTime() === parseRecordTime(CreateTime).getTime(),
  )?.LogType ?? ACCEPTANCE_LOG_TYPE.UNKNOWN

export async function loadStoredAcceptance(ID: string): Promise<OpenedAcceptance> {
  const { record, model, log, points } = await fetchProcessAcceptance(ID)
  const shown = (FileUrl: string) => ({ FileUrl, ...pictureWithThumbnail(FileUrl) })
  return {
    ID,
    mode: acceptanceFormModeFor(model, signedInUser()?.ID ?? ''),
    record: { ...record, ProcessAcceptanceSiteLog: log },
    points: points.map(({ entries, ...point }) => ({
      ...point,
      ImgList: [],
      Directions: null,
      list: entries.map(({ ProcessAcceptancePointModel: entry, ProcessAcceptancePointImgList: images }) => ({
        ProcessAcceptancePointModel: { ...entry, LogType: kindOf(entry, record.ProcessAcceptanceSiteLog) },
        ProcessAcceptancePointImgList: (images ?? []).map((image) => ({ ...image, ...shown(image.FileUrl) })),
      })),
    })),
  }
}

/**
 * Opens a draft by its key, an acceptance by its id, or else a new application. If the user has begun to apply again for
 * a rejected acceptance, opens his draft, without a network too.
 */
export async function loadAcceptanceForForm({
  saveLocalTime,
  ID,
}: {
  saveLocalTime: string
  ID: string
}): Promise<OpenedAcceptance> {
  if (saveLocalTime) return reopen(saveLocalTime)
  if (!ID) return begin()
  async function reopenDraft() {
    const draft = await findDraftOfAcceptance(ID)
    return draft ? reopen(String(draft.saveLocalTime)) : null
  }
  return readFromServerOrPhone(async () => {
    const stored = await loadStoredAcceptance(ID)
    const draft = stored.mode === ACCEPTANCE_FORM_MODE.APPLY_AGAIN ? await reopenDraft() : null
    if (!draft) return stored
    // Takes the earlier results from the server: since the draft was saved, there may have been another rejection.
    return { ...draft, points: addUnsentPointResults(stored.points, checkPointsOfDraft(stored.points, draft.record)) }
  }, reopenDraft)
}
