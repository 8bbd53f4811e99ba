import { pictureAt } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { NativeUtil } from '@/native'
import {
  type AcceptanceLogEntry,
  type Application,
  emptyRecord,
  type FormPoint,
  type FormRecord,
  LOG_TYPE,
  MODE,
  type Mode,
  modeFor,
  newApplication,
  pointsOfDraft,
  type PointResult,
  readAcceptance,
  readAcceptanceDraft,
  storedPoints,
} from '@/services/processAcceptance'
import { currentProject } from '@/services/projects'
import { readTime } from '@/utils'

const HAND_OVER = 'selectProcessAcceptance'

export interface Opened {
  record: FormRecord
  points: FormPoint[]
  mode: Mode
  ID: string | null
  /** Of its draft, as it is stored: a time, by which the list of drafts dates it. */
  saveLocalTime?: string | number
}

async function begin(): Promise<Opened> {
  const wish = NativeUtil.session<Application>(HAND_OVER)
  NativeUtil.session(HAND_OVER, null)
  const record = wish ? newApplication(wish, currentProject()) : emptyRecord()
  const points = await storedPoints(record.ProcessAcceptanceModel.ProcessAcceptanceItemID)
  return {
    record,
    mode: MODE.NEW,
    ID: null,
    points: points.map((point) => ({ ...point, list: [], ImgList: [], Directions: null })),
  }
}

async function reopen(saveLocalTime: string): Promise<Opened> {
  const draft = await readAcceptanceDraft(saveLocalTime)
  const model = draft.ProcessAcceptanceModel
  const points = await storedPoints(model.ProcessAcceptanceItemID)
  return {
    record: draft,
    points: pointsOfDraft(points, draft),
    ID: draft.ID || null,
    saveLocalTime: draft.saveLocalTime,
    mode: modeFor(model, signedInUser()?.ID ?? '', MODE.NEW),
  }
}

/** The kind of the step in which a result was given. */
const kindOf = ({ CreaterID, CreateTime }: PointResult, steps: readonly AcceptanceLogEntry[]) =>
  steps.find(
    (step) => step.CreaterID === CreaterID && readTime(step.CreateTime).getTime() === readTime(CreateTime).getTime(),
  )?.LogType ?? LOG_TYPE.UNKNOWN

export async function load(ID: string): Promise<Opened> {
  const { record, model, log, points } = await readAcceptance(ID)
  const shown = (FileUrl: string) => ({ FileUrl, ...pictureAt(FileUrl) })
  return {
    ID,
    mode: modeFor(model, signedInUser()?.ID ?? ''),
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

/** A draft by its key, an acceptance by its id, or else a new application. */
export function open({ saveLocalTime, ID }: { saveLocalTime: string; ID: string }): Promise<Opened> {
  if (saveLocalTime) return reopen(saveLocalTime)
  return ID ? load(ID) : begin()
}
