import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { pictureAt } from '@/app/objectStorage'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { NativeUtil } from '@/native'
import {
  acceptanceDrafts,
  type AcceptanceLogEntry,
  type AcceptanceModel,
  type Application,
  draftOfAcceptance,
  emptyRecord,
  type FormPoint,
  type FormRecord,
  isApplication,
  LOG_TYPE,
  MODE,
  type Mode,
  modeFor,
  newApplication,
  newEntries,
  pointsOfDraft,
  type PointResult,
  readAcceptance,
  readAcceptanceDraft,
  storedPoints,
  unshownEntries,
  withOwnResults,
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

export const peopleIn = ({
  AcceptanceAccountStr,
  AcceptanceAccountNameStr,
  CcAccountStr,
  CcAccountNameStr,
}: AcceptanceModel) => ({ AcceptanceAccountStr, AcceptanceAccountNameStr, CcAccountStr, CcAccountNameStr })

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

/**
 * An acceptance that the server has. Whoever has begun to apply for it again, and had no network or a line that broke, goes
 * on with what he has entered.
 */
async function openStored(ID: string): Promise<Opened> {
  const draft = await draftOfAcceptance(ID)
  if (draft && isOffline()) return reopen(String(draft.saveLocalTime))
  const opened = await load(ID)
  if (!draft || !isApplication(opened.mode)) return opened
  const { record, points } = opened
  Object.assign(record.ProcessAcceptanceModel, peopleIn(draft.ProcessAcceptanceModel))
  const ProcessAcceptancePointList = unshownEntries({ record: draft, points })
  record.ProcessAcceptancePointList.push(...newEntries({ ProcessAcceptancePointList }))
  // What the server has answered since makes it another step: by the old key it would count as the same.
  const saveLocalTime = Date.now()
  await acceptanceDrafts.save({ ...draft, saveLocalTime }, { saveLocalTime: draft.saveLocalTime }).catch(logFailure)
  // A push leads here from any page, and the list would open the draft by its old key.
  NativeUtil.triggerIn('draftList', EventUtil.ENUMS.REFRESH_LIST)
  return { ...opened, saveLocalTime, points: withOwnResults(points, pointsOfDraft(points, draft)) }
}

/** A draft by its key, an acceptance by its id, or else a new application. */
export function open({ saveLocalTime, ID }: { saveLocalTime: string; ID: string }): Promise<Opened> {
  if (saveLocalTime) return reopen(saveLocalTime)
  return ID ? openStored(ID) : begin()
}
