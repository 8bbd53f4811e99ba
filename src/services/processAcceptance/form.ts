import { signedInUser } from '@/app/permissions'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { PhotoRecord } from '@/native/photos/records'
import type { Project } from '@/services/projects'
import { localRecords } from '@/sync/localRecords'
import { sendPictures } from '@/sync/pictures'
import { logged, momentOf, Utils } from '@/utils'
import { type ChosenPart, positionText, siteOf } from './places'
import type {
  AcceptanceImage,
  AcceptanceModel,
  AcceptancePoint,
  PointEntry,
  ProcessAcceptanceItem,
  ProcessAcceptanceRecord,
} from './records'
import { ACCEPTANCE_STATUS, CHECK_RESULT, isApplication, MODE, type Mode } from './rules'
import { MISSION_STATUS } from '@/sync/missionStatus'

const ACCEPTOR = 'AcceptanceStr'
const COPIED = 'CcAccountStr'

export type FormImage = GridPhoto & Partial<AcceptanceImage>
export type FormEntry = PointEntry<FormImage>
export type FormRecord = ProcessAcceptanceRecord<FormImage>

/** An application on this phone, or one that the server has and the user goes on with. */
export interface AcceptanceDraft extends FormRecord {
  /** Of the acceptance that the server has; empty for a new one. */
  ID: string
  missionStatus: number
  saveLocalTime: number | string
  IsPass: null
}

export const acceptanceDrafts = localRecords<AcceptanceDraft>('t_local_acceptance')

/** A check point with what is being written for it. */
export interface FormPoint extends AcceptancePoint {
  IsDeleted?: boolean
  ImgList: FormImage[]
  Directions: string | null
  list: FormEntry[]
}

/** What the choosers hand over to a new application. */
export interface Application {
  selectProcessAcceptance: ProcessAcceptanceItem
  selectRoomArr: ChosenPart[]
  IsBasement?: number
  Schedule?: number
  ponitList?: unknown
}

const lastPeople = () => {
  const copied = NativeUtil.storage<{ idstr: string; namestr: string }>(COPIED)
  return {
    ...NativeUtil.storage<Pick<AcceptanceModel, 'AcceptanceAccountStr' | 'AcceptanceAccountNameStr'>>(ACCEPTOR),
    ...(copied && { CcAccountStr: copied.idstr, CcAccountNameStr: copied.namestr }),
  }
}

/** The next application on a site mostly goes to the same people. */
export function keepAcceptor({ AcceptanceAccountStr, AcceptanceAccountNameStr }: AcceptanceModel) {
  NativeUtil.storage(ACCEPTOR, {
    ...NativeUtil.storage<object>(ACCEPTOR),
    AcceptanceAccountStr,
    AcceptanceAccountNameStr,
  })
}

export const keepCopied = ({ CcAccountStr: idstr, CcAccountNameStr: namestr }: AcceptanceModel) =>
  NativeUtil.storage(COPIED, { idstr, namestr })

export function emptyRecord(): FormRecord {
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

/** The first version of an application for the chosen places. */
export function newApplication(wish: Application, project: Project | null): FormRecord {
  const { selectProcessAcceptance: item, selectRoomArr: parts, IsBasement, Schedule, ponitList } = wish
  const record = emptyRecord()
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
    ...lastPeople(),
  })
  record.ProcessAcceptanceSiteList = parts.map(siteOf)
  return record
}

/** Those of the dictionary on the phone. */
export const storedPoints = (ProcessAcceptanceItemID: string): Promise<AcceptancePoint[]> =>
  DBUtils.sql
    .select<AcceptancePoint>('t_acceptance_point', { ProcessAcceptanceItemID })
    .catch(logged('/acceptance', []))

export async function readAcceptanceDraft(saveLocalTime: string): Promise<AcceptanceDraft> {
  const draft = await acceptanceDrafts.open(saveLocalTime)
  const model = draft.ProcessAcceptanceModel
  if (!model.ProjectOrgID) {
    const [project] = await DBUtils.sql.select<Project>('t_projects', { ProID: model.ProID }).catch(() => [])
    model.ProjectOrgID = project?.OrgID ?? null
  }
  return draft
}

const isSelfCheck = ({ CheckResult }: FormEntry['ProcessAcceptancePointModel']) =>
  CheckResult === CHECK_RESULT.SELF_PASSED || CheckResult === CHECK_RESULT.SELF_FAILED

const timeOf = ({ ProcessAcceptancePointModel: { CreateTime } }: FormEntry) => momentOf(CreateTime)

/** The check points of a reopened draft, each with the entry on which its author goes on. */
export function pointsOfDraft(
  points: readonly AcceptancePoint[],
  { ProcessAcceptancePointList }: FormRecord,
): FormPoint[] {
  return points.map((point) => {
    const list = ProcessAcceptancePointList.filter(
      ({ ProcessAcceptancePointModel: model }) => model.AcceptancePointID === point.AcceptancePointID,
    )
    const newest = list.reduce<FormEntry | undefined>(
      (best, entry) => (!best || timeOf(entry) > timeOf(best) ? entry : best),
      undefined,
    )
    if (newest && isSelfCheck(newest.ProcessAcceptancePointModel)) newest.ProcessAcceptancePointModel.onSelect = true
    const own = list.find(({ ProcessAcceptancePointModel }) => ProcessAcceptancePointModel.onSelect)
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
 * Enters what stands at the point as the user's own result, in place of the one that he gave last. A point that he has
 * emptied again has none: nobody could send the form any more without a photo of it.
 */
export function recordResult(point: FormPoint, record: FormRecord, mode: Mode, ProcessAcceptanceID: string | null) {
  const user = signedInUser()
  const { AcceptancePointID, AcceptancePointName, IsDeleted, Directions, ImgList, list } = point
  const { ProcessAcceptanceItemID, ProcessAcceptanceItemName } = record.ProcessAcceptanceModel
  const entry: FormEntry = {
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
      CheckResult: mode === MODE.ACCEPT ? CHECK_RESULT.PASSED : CHECK_RESULT.SELF_PASSED,
      CreateTime: Date.now(),
    },
    // The same list: what is added or removed later is in the entry, too.
    ProcessAcceptancePointImgList: ImgList,
  }
  const last = list.at(-1)?.ProcessAcceptancePointModel
  const isOwn = last?.CreaterID === (user?.ID ?? '')
  const isEmptied = !ImgList.length && !Directions
  if (isEmptied && !(isOwn && last?.onSelect)) return
  list.splice(isOwn ? list.length - 1 : list.length, isOwn ? 1 : 0, ...(isEmptied ? [] : [entry]))
}

/** A server may leave out the texts of those whom nobody has chosen. */
const accountsOf = ({ CcAccountStr, AcceptanceAccountStr }: AcceptanceModel) => [
  ...(CcAccountStr ?? '')
    .split(',')
    .filter(Boolean)
    .map((AccountID) => ({ AccountID, AccountType: 2 as const })),
  { AccountID: AcceptanceAccountStr, AccountType: 1 as const },
]

export interface Assembly {
  record: FormRecord
  points: readonly FormPoint[]
  mode: Mode
  ID: string | null
  saveLocalTime: string | number
}

/** The record as it is kept and sent: a copy, which shares nothing with the form. */
export function assemble({ record, points, mode, ID, saveLocalTime }: Assembly): AcceptanceDraft {
  const { ProcessAcceptanceModel: model, ProcessAcceptanceAaccountList } = record
  return Utils.objectCopy({
    ...record,
    ProcessAcceptanceModel: { ...model, CreateTime: Date.now() },
    ProcessAcceptanceAaccountList: isApplication(mode) ? accountsOf(model) : ProcessAcceptanceAaccountList,
    ProcessAcceptancePointList: points.flatMap(({ list }) => list),
    ID: ID ?? '',
    missionStatus: MISSION_STATUS.DRAFT,
    saveLocalTime,
    IsPass: null,
  })
}

/** The results on check points that the form doesn't show, since the phone doesn't know them now. */
export const unshownEntries = ({ record, points }: Pick<Assembly, 'record' | 'points'>) =>
  record.ProcessAcceptancePointList.filter(
    ({ ProcessAcceptancePointModel }) =>
      !points.some(({ AcceptancePointID }) => AcceptancePointID === ProcessAcceptancePointModel.AcceptancePointID),
  )

/** What was written on this visit; the server has the others. */
export const newEntries = <Image>({
  ProcessAcceptancePointList,
}: Pick<ProcessAcceptanceRecord<Image>, 'ProcessAcceptancePointList'>) =>
  ProcessAcceptancePointList.filter(({ ProcessAcceptancePointModel }) => !ProcessAcceptancePointModel.ID)

/** Sends the photos of the entries. Answers the entries with their files, the photos as they were, and the first file. */
export async function sendEntries(entries: readonly FormEntry[]) {
  const allImgList = entries.flatMap(({ ProcessAcceptancePointImgList }) => ProcessAcceptancePointImgList ?? [])
  const sent: PointEntry[] = []
  for (const entry of entries) {
    sent.push({
      ...entry,
      ProcessAcceptancePointImgList: await sendPictures(entry.ProcessAcceptancePointImgList ?? []),
    })
  }
  return {
    entries: sent,
    allImgList: allImgList as PhotoRecord[],
    cover: sent[0]?.ProcessAcceptancePointImgList?.[0]?.FileUrl,
  }
}
