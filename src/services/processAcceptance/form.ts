import { signedInUser } from '@/app/permissions'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PhotoRecord } from '@/native/photos/records'
import { type Project, readRememberedChoices } from '@/services/projects'
import { createLocalRecordStore } from '@/sync/localRecords'
import { uploadNewPictures } from '@/sync/pictures'
import { logAndReturn, Utils } from '@/utils'
import { type ChosenAcceptancePlace, positionText, toAcceptanceSite } from './places'
import type {
  AcceptanceImage,
  AcceptanceModel,
  AcceptancePoint,
  PointResultWithPhotos,
  ProcessAcceptanceItem,
  ProcessAcceptanceRecord,
} from './records'
import {
  ACCEPTANCE_STATUS,
  POINT_CHECK_RESULT,
  isApplicationMode,
  ACCEPTANCE_FORM_MODE,
  type AcceptanceFormMode,
} from './rules'
import { MISSION_STATUS } from '@/sync/missionStatus'

const ACCEPTOR = 'AcceptanceStr'
const COPIED = 'CcAccountStr'

export type AcceptanceFormImage = GridPhoto & Partial<AcceptanceImage>
export type AcceptanceFormResult = PointResultWithPhotos<AcceptanceFormImage>
export type AcceptanceFormRecord = ProcessAcceptanceRecord<AcceptanceFormImage>

/** A draft on this phone: a new application, or changes to an acceptance that the server has. */
export interface AcceptanceDraft extends AcceptanceFormRecord {
  /** Id of the acceptance on the server; empty for a new application. */
  ID: string
  missionStatus: number
  saveLocalTime: number | string
  IsPass: null
}

export const acceptanceDrafts = createLocalRecordStore<AcceptanceDraft>('t_local_acceptance')

/** A check point in the form: with its results so far (`list`), and the photos and text of the user's new result. */
export interface AcceptanceFormPoint extends AcceptancePoint {
  IsDeleted?: boolean
  ImgList: AcceptanceFormImage[]
  Directions: string | null
  list: AcceptanceFormResult[]
}

/** What the user has chosen before the form for a new application opens. */
export interface ApplicationChoice {
  selectProcessAcceptance: ProcessAcceptanceItem
  selectRoomArr: ChosenAcceptancePlace[]
  IsBasement?: number
  Schedule?: number
  ponitList?: unknown
}

type Acceptor = Pick<AcceptanceModel, 'AcceptanceAccountStr' | 'AcceptanceAccountNameStr'>

const lastChosenPeople = (ProID?: string) => {
  const copied = readRememberedChoices<{ idstr: string; namestr: string }>(COPIED, ProID)
  return {
    ...readRememberedChoices<Acceptor>(ACCEPTOR, ProID),
    ...(copied && { CcAccountStr: copied.idstr, CcAccountNameStr: copied.namestr }),
  }
}

/** Remembers the acceptor: the next application in the same project suggests the same person. */
export function rememberAcceptor({ ProID, AcceptanceAccountStr, AcceptanceAccountNameStr }: AcceptanceModel) {
  NativeUtil.storage(ACCEPTOR, {
    ...NativeUtil.storage<object>(ACCEPTOR),
    ProID,
    AcceptanceAccountStr,
    AcceptanceAccountNameStr,
  })
}

export const rememberCopyRecipients = ({ ProID, CcAccountStr: idstr, CcAccountNameStr: namestr }: AcceptanceModel) =>
  NativeUtil.storage(COPIED, { ProID, idstr, namestr })

export function emptyAcceptance(): AcceptanceFormRecord {
  return {
    ProcessAcceptanceModel: {
      IsDeleted: false,
      Status: ACCEPTANCE_STATUS.WAITING,
      ProjectOrgID: null,
      Schedule: 0,
      IsBasement: 0,
      AcceptanceNode: 0,
      CreateTime: Date.now(),
      ProcessAcceptanceItemID: '',
      ProcessAcceptanceItemName: '',
      ProfessionID: '',
      ProfessionName: '',
      ProID: '',
      ProName: '',
      AcceptanceAccountStr: '',
      CcAccountStr: '',
      AcceptanceAccountNameStr: '',
      CcAccountNameStr: '',
      PositionStr: '',
      AcceptanceAreaJson: '',
    },
    ProcessAcceptanceSiteList: [],
    ProcessAcceptanceAaccountList: [],
    ProcessAcceptancePointList: [],
    ProcessAcceptanceSiteLog: [],
  }
}

/** Creates the record of a new application for the chosen places. */
export function newAcceptanceApplication(wish: ApplicationChoice, project: Project | null): AcceptanceFormRecord {
  const { selectProcessAcceptance: item, selectRoomArr: parts, IsBasement, Schedule, ponitList } = wish
  const record = emptyAcceptance()
  Object.assign(record.ProcessAcceptanceModel, {
    IsBasement,
    Schedule,
    AcceptanceAreaJson: ponitList,
    PositionStr: positionText(parts),
    ProcessAcceptanceItemID: item.ProcessAcceptanceItemID,
    ProcessAcceptanceItemName: item.ProcessAcceptanceItemName,
    ProfessionID: item.ProfessionID,
    ProfessionName: item.ProfessionName,
    ProID: project?.ProID ?? '',
    ProName: project?.ProName ?? '',
    ProjectOrgID: project?.OrgID ?? null,
    CreaterID: signedInUser()?.ID,
    ...lastChosenPeople(project?.ProID),
  })
  record.ProcessAcceptanceSiteList = parts.map(toAcceptanceSite)
  return record
}

/** Reads the check points of a process item from the phone. */
export const readAcceptanceCheckPoints = (ProcessAcceptanceItemID: string): Promise<AcceptancePoint[]> =>
  DBUtils.sql
    .select<AcceptancePoint>('t_acceptance_point', { ProcessAcceptanceItemID })
    .catch(logAndReturn('/acceptance', []))

export async function readAcceptanceDraft(saveLocalTime: string): Promise<AcceptanceDraft> {
  const draft = await acceptanceDrafts.open(saveLocalTime)
  const model = draft.ProcessAcceptanceModel
  if (!model.ProjectOrgID) {
    const [project] = await DBUtils.sql.select<Project>('t_projects', { ProID: model.ProID }).catch(() => [])
    model.ProjectOrgID = project?.OrgID ?? null
  }
  return draft
}

/** The check points of a reopened draft. Each shows the photos and text that its author has begun to enter. */
export function checkPointsOfDraft(
  points: readonly AcceptancePoint[],
  { ProcessAcceptancePointList }: AcceptanceFormRecord,
): AcceptanceFormPoint[] {
  return points.map((point) => {
    const list = ProcessAcceptancePointList.filter(
      ({ ProcessAcceptancePointModel: model }) => model.AcceptancePointID === point.AcceptancePointID,
    )
    // Results with an id belong to earlier applications: the form shows them as history.
    const own = list.findLast(({ ProcessAcceptancePointModel }) => !ProcessAcceptancePointModel.ID)
    for (const entry of list) entry.ProcessAcceptancePointModel.onSelect = entry === own
    if (own) own.ProcessAcceptancePointImgList ??= []
    return {
      ...point,
      list,
      ImgList: own?.ProcessAcceptancePointImgList ?? [],
      Directions: own?.ProcessAcceptancePointModel.Directions ?? '',
    }
  })
}

/**
 * Adds the point's photos and text as the user's result, or replaces the last result if that is his. If he has deleted
 * the photos and the text, removes the result: otherwise the form would still require a photo.
 */
export function recordCheckPointResult(
  point: AcceptanceFormPoint,
  record: AcceptanceFormRecord,
  mode: AcceptanceFormMode,
  ProcessAcceptanceID: string | null,
) {
  const user = signedInUser()
  const { AcceptancePointID, AcceptancePointName, IsDeleted, Directions, ImgList, list } = point
  const { ProcessAcceptanceItemID, ProcessAcceptanceItemName } = record.ProcessAcceptanceModel
  const entry: AcceptanceFormResult = {
    ProcessAcceptancePointModel: {
      ProcessAcceptanceID,
      Directions,
      AcceptancePointID,
      AcceptancePointName,
      IsDeleted,
      ProcessAcceptanceItemID,
      ProcessAcceptanceItemName,
      onSelect: true,
      CreaterID: user?.ID ?? '',
      CreaterName: user?.UserName ?? '',
      CheckResult: mode === ACCEPTANCE_FORM_MODE.ACCEPT ? POINT_CHECK_RESULT.PASSED : POINT_CHECK_RESULT.SELF_PASSED,
      CreateTime: Date.now(),
    },
    // Not a copy: photos that are added or deleted later change this result, too.
    ProcessAcceptancePointImgList: ImgList,
  }
  const last = list.at(-1)?.ProcessAcceptancePointModel
  // A result with an id is stored on the server, and stays in the history.
  const isOwn = !last?.ID && last?.CreaterID === (user?.ID ?? '')
  const isEmptied = !ImgList.length && !Directions
  if (isEmptied && !isOwn) return
  list.splice(isOwn ? list.length - 1 : list.length, isOwn ? 1 : 0, ...(isEmptied ? [] : [entry]))
}

/** The accounts of the acceptor and of the people who get a copy. */
const accountsOf = ({ CcAccountStr, AcceptanceAccountStr }: AcceptanceModel) => [
  ...(CcAccountStr ?? '')
    .split(',')
    .filter(Boolean)
    .map((AccountID) => ({ AccountID, AccountType: 2 as const })),
  { AccountID: AcceptanceAccountStr, AccountType: 1 as const },
]

export interface AcceptanceFormContent {
  record: AcceptanceFormRecord
  points: readonly AcceptanceFormPoint[]
  mode: AcceptanceFormMode
  ID: string | null
  saveLocalTime: string | number
}

/** Creates the record to store or send. It is a deep copy: later changes in the form don't affect it. */
export function createAcceptanceDraft({
  record,
  points,
  mode,
  ID,
  saveLocalTime,
}: AcceptanceFormContent): AcceptanceDraft {
  const { ProcessAcceptanceModel: model, ProcessAcceptanceAaccountList } = record
  return Utils.objectCopy({
    ...record,
    ProcessAcceptanceModel: { ...model, CreateTime: Date.now() },
    ProcessAcceptanceAaccountList: isApplicationMode(mode) ? accountsOf(model) : ProcessAcceptanceAaccountList,
    ProcessAcceptancePointList: points.flatMap(({ list }) => list),
    ID: ID ?? '',
    missionStatus: MISSION_STATUS.DRAFT,
    saveLocalTime,
    IsPass: null,
  })
}

/** The record's results for check points that are missing in `points`, so that the form doesn't show them. */
export const unshownPointResults = ({ record, points }: Pick<AcceptanceFormContent, 'record' | 'points'>) =>
  record.ProcessAcceptancePointList.filter(
    ({ ProcessAcceptancePointModel }) =>
      !points.some(({ AcceptancePointID }) => AcceptancePointID === ProcessAcceptancePointModel.AcceptancePointID),
  )

/** The results that were entered on this phone. Those from the server have an id. */
export const pointResultsEnteredOnPhone = <Image>({
  ProcessAcceptancePointList,
}: Pick<ProcessAcceptanceRecord<Image>, 'ProcessAcceptancePointList'>) =>
  ProcessAcceptancePointList.filter(({ ProcessAcceptancePointModel }) => !ProcessAcceptancePointModel.ID)

/**
 * Uploads the photos of the results. Returns the results with the uploaded files, the original photos, and as `cover`
 * the address of the first result's first file.
 */
export async function uploadPointResultPhotos(entries: readonly AcceptanceFormResult[]) {
  const allImgList = entries.flatMap(({ ProcessAcceptancePointImgList }) => ProcessAcceptancePointImgList ?? [])
  const results: PointResultWithPhotos[] = []
  for (const entry of entries) {
    results.push({
      ...entry,
      ProcessAcceptancePointImgList: await uploadNewPictures(entry.ProcessAcceptancePointImgList ?? []),
    })
  }
  return {
    entries: results,
    allImgList: allImgList as PhotoRecord[],
    cover: results[0]?.ProcessAcceptancePointImgList?.[0]?.FileUrl,
  }
}
