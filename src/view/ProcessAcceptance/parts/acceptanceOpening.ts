import { pictureWithThumbnail } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { NativeUtil } from '@/native'
import {
  type AcceptanceLogEntry,
  type ApplicationChoice,
  emptyAcceptance,
  type FormPoint,
  type FormRecord,
  LOG_TYPE,
  FORM_MODE,
  type FormMode,
  formModeFor,
  newApplication,
  pointsOfDraft,
  type PointResult,
  readAcceptance,
  readAcceptanceDraft,
  readCheckPoints,
} from '@/services/processAcceptance'
import { currentProject } from '@/services/projects'
import { readTime } from '@/utils'

const HAND_OVER = 'selectProcessAcceptance'

export interface OpenedAcceptance {
  record: FormRecord
  points: FormPoint[]
  mode: FormMode
  ID: string | null
  /** Key of the draft, if the form was opened on one: a time, which the list of drafts shows as date. */
  saveLocalTime?: string | number
}

async function begin(): Promise<OpenedAcceptance> {
  const wish = NativeUtil.session<ApplicationChoice>(HAND_OVER)
  NativeUtil.session(HAND_OVER, null)
  const record = wish ? newApplication(wish, currentProject()) : emptyAcceptance()
  const points = await readCheckPoints(record.ProcessAcceptanceModel.ProcessAcceptanceItemID)
  return {
    record,
    mode: FORM_MODE.NEW,
    ID: null,
    points: points.map((point) => ({ ...point, list: [], ImgList: [], Directions: null })),
  }
}

async function reopen(saveLocalTime: string): Promise<OpenedAcceptance> {
  const draft = await readAcceptanceDraft(saveLocalTime)
  const model = draft.ProcessAcceptanceModel
  const points = await readCheckPoints(model.ProcessAcceptanceItemID)
  return {
    record: draft,
    points: pointsOfDraft(points, draft),
    ID: draft.ID || null,
    saveLocalTime: draft.saveLocalTime,
    mode: formModeFor(model, signedInUser()?.ID ?? '', FORM_MODE.NEW),
  }
}

/** Returns the kind of step in which a result was given: the step by the same user at the same time. */
const kindOf = ({ CreaterID, CreateTime }: PointResult, steps: readonly AcceptanceLogEntry[]) =>
  steps.find(
    (step) => step.CreaterID === CreaterID && readTime(step.CreateTime).getTime() === readTime(CreateTime).getTime(),
  )?.LogType ?? LOG_TYPE.UNKNOWN

export async function loadStoredAcceptance(ID: string): Promise<OpenedAcceptance> {
  const { record, model, log, points } = await readAcceptance(ID)
  const shown = (FileUrl: string) => ({ FileUrl, ...pictureWithThumbnail(FileUrl) })
  return {
    ID,
    mode: formModeFor(model, signedInUser()?.ID ?? ''),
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

/** Opens a draft by its key, an acceptance by its id, or else a new application. */
export function openAcceptance({
  saveLocalTime,
  ID,
}: {
  saveLocalTime: string
  ID: string
}): Promise<OpenedAcceptance> {
  if (saveLocalTime) return reopen(saveLocalTime)
  return ID ? loadStoredAcceptance(ID) : begin()
}
