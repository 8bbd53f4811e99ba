import { randomUUID } from 'node:crypto'
import type {
  AcceptanceImage,
  AcceptanceLogEntry,
  AcceptanceSite,
  PointEntry,
} from '../../src/services/processAcceptance/records'
import { isFree } from '../../src/services/processAcceptance/rules'
import { refuse, type SignedCall } from '../action'
import { accounts, buildings, memberships, zeroId } from '../company/records'
import { type AcceptanceWish, processAcceptances, type StoredModel } from './processAcceptances'

/** Of the account that acts, at the time of this step: by these the form finds the entries that belong together. */
function author({ asker: { account, organisation } }: SignedCall, CreateTime: string) {
  return {
    CreaterID: account.ID,
    CreaterName: account.UserName,
    CreaterCompanyLevelName: organisation.name,
    CreateTime,
  }
}

export const logEntry = (
  call: SignedCall,
  ProcessAcceptanceID: string,
  LogType: number,
  time: string,
  Content = '',
): AcceptanceLogEntry => ({ ID: randomUUID(), ProcessAcceptanceID, LogType, Content, ...author(call, time) })

const imageOf = ({ FileUrl, FileName, FileType }: AcceptanceImage): AcceptanceImage => ({
  BusinessFileID: randomUUID(),
  FileUrl,
  FileName,
  FileType,
})

/** Only what this step adds; entries that the server has stay as they are. */
export function newPoints(
  call: SignedCall,
  id: string,
  time: string,
  wish: AcceptanceWish,
  CheckResult: number,
): PointEntry[] {
  const { CreaterID, CreaterName } = author(call, time)
  return (wish.ProcessAcceptancePointList ?? [])
    .filter(({ ProcessAcceptancePointModel }) => !ProcessAcceptancePointModel.ID)
    .map(({ ProcessAcceptancePointModel: model, ProcessAcceptancePointImgList }) => ({
      ProcessAcceptancePointModel: {
        ID: randomUUID(),
        ProcessAcceptanceID: id,
        AcceptancePointID: model.AcceptancePointID,
        AcceptancePointName: model.AcceptancePointName,
        ProcessAcceptanceItemID: model.ProcessAcceptanceItemID,
        ProcessAcceptanceItemName: model.ProcessAcceptanceItemName,
        Directions: model.Directions ?? '',
        CheckResult,
        CreaterID,
        CreaterName,
        CreateTime: time,
        IsDeleted: false,
      },
      ProcessAcceptancePointImgList: (ProcessAcceptancePointImgList ?? []).map(imageOf),
    }))
}

export interface People {
  AcceptanceAccountStr?: string
  CcAccountStr?: string
}

/** People of the applicant's group, and of the firms that work for it. The names are those of their accounts. */
export function peopleOf(
  { store, asker }: SignedCall,
  { AcceptanceAccountStr: acceptor = '', CcAccountStr = '' }: People,
  applicant: string,
) {
  const { TopOrgID } = asker.organisation
  const nameOf = (id: string) =>
    (store.whole.table(memberships).where({ AccountID: id, TopOrgID }).length
      ? store.whole.table(accounts).get(id)?.UserName
      : undefined) ?? refuse('所选人员不存在')
  if (acceptor && acceptor === applicant) refuse('验收人与创建人不可以相同')
  const copied = CcAccountStr.split(',').filter(Boolean)
  return {
    AcceptanceAccountStr: acceptor,
    AcceptanceAccountNameStr: nameOf(acceptor || refuse('请填写验收人')),
    CcAccountStr: copied.join(),
    CcAccountNameStr: copied.map(nameOf).join(),
  }
}

export const accountsOf = (ProcessAcceptanceID: string, { AcceptanceAccountStr, CcAccountStr }: Required<People>) =>
  [
    ...CcAccountStr.split(',')
      .filter(Boolean)
      .map((AccountID) => ({ AccountID, AccountType: 2 as const })),
    { AccountID: AcceptanceAccountStr, AccountType: 1 as const },
  ].map((row) => ({ ID: randomUUID(), ProcessAcceptanceID, ...row }))

const placeKey = ({ BuildingID, BuildingUnitID, FloorID, RoomID }: AcceptanceSite) =>
  [BuildingID, BuildingUnitID ?? zeroId, FloorID ?? zeroId, RoomID ?? zeroId].join(' ')

interface Application {
  ProID: string
  ProcessAcceptanceID: string
  /** The id of the process item. */
  item: string
}

/** A place that waits, is accepted or has to be applied for again can't be applied for anew. */
export function refuseTaken(
  { store }: SignedCall,
  { ProID, ProcessAcceptanceID, item }: Application,
  sites: readonly AcceptanceSite[],
) {
  const wanted = new Set(sites.map(placeKey))
  const newest = new Map<string, StoredModel>()
  for (const { ProcessAcceptanceModel: model, ProcessAcceptanceSiteList } of store
    .table(processAcceptances)
    .where({ ProID })) {
    if (model.ProcessAcceptanceItemID !== item || model.ProcessAcceptanceID === ProcessAcceptanceID) continue
    for (const site of ProcessAcceptanceSiteList) {
      const known = newest.get(placeKey(site))
      if (wanted.has(placeKey(site)) && (!known || known.UpdateTime <= model.UpdateTime))
        newest.set(placeKey(site), model)
    }
  }
  const taken = [...newest.values()].find(({ Status }) => !isFree(Status))
  if (taken) refuse(`${taken.PositionStr}已申请验收，不能重复申请`)
}

/** The places that were applied for, without whatever else a request puts beside them. */
export function placesOf({ store }: SignedCall, ProID: string, sites: readonly AcceptanceSite[]): AcceptanceSite[] {
  if (!sites.length) refuse('请选择验收部位')
  return sites.map(({ BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName }) => {
    if (store.table(buildings).get(BuildingID ?? '')?.ProjectID !== ProID) refuse('验收部位不在此项目中')
    return {
      BuildingID,
      BuildingName,
      BuildingUnitID,
      UnitName,
      FloorID,
      FloorName,
      RoomID,
      RoomName,
      IsDeleted: false,
    }
  })
}
