import { randomUUID } from 'node:crypto'
import type {
  AcceptanceImage,
  AcceptanceLogEntry,
  AcceptanceSite,
  PointResultWithPhotos,
} from '../../src/services/processAcceptance/records'
import { isPlaceFreeForAcceptance } from '../../src/services/processAcceptance/rules'
import { throwRefusal, type SignedCall } from '../action'
import { accounts, buildings, memberships, NO_ID } from '../company/records'
import { type AcceptanceRequest, processAcceptances, type StoredAcceptanceModel } from './processAcceptances'

/** The author fields of an entry. All entries of one step get the same time, by which a correction finds them. */
function author({ asker: { account, organisation } }: SignedCall, CreateTime: string) {
  return {
    CreaterID: account.ID,
    CreaterName: account.UserName,
    CreaterCompanyLevelName: organisation.name,
    CreateTime,
  }
}

export const createAcceptanceLogEntry = (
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

/** Creates an entry for each sent point without an ID. Points with an ID are stored already. */
export function createAcceptancePointResults(
  call: SignedCall,
  id: string,
  time: string,
  wish: AcceptanceRequest,
  CheckResult: number,
): PointResultWithPhotos[] {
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

export interface AcceptancePeople {
  AcceptanceAccountStr?: string
  CcAccountStr?: string
}

/**
 * Returns the acceptor and the people who get a copy, with their names. Throws if the acceptor is missing, or if
 * one of the people belongs neither to the asker's group nor to a firm that works for it.
 */
export function readAcceptancePeople(
  { store, asker }: SignedCall,
  { AcceptanceAccountStr: acceptor = '', CcAccountStr = '' }: AcceptancePeople,
) {
  const { TopOrgID } = asker.organisation
  const nameOf = (id: string) =>
    (store.whole.table(memberships).where({ AccountID: id, TopOrgID }).length
      ? store.whole.table(accounts).get(id)?.UserName
      : undefined) ?? throwRefusal('所选人员不存在')
  const copied = CcAccountStr.split(',').filter(Boolean)
  return {
    AcceptanceAccountStr: acceptor,
    AcceptanceAccountNameStr: nameOf(acceptor || throwRefusal('请填写验收人')),
    CcAccountStr: copied.join(),
    CcAccountNameStr: copied.map(nameOf).join(),
  }
}

export const createAcceptancePeopleRows = (
  ProcessAcceptanceID: string,
  { AcceptanceAccountStr, CcAccountStr }: Required<AcceptancePeople>,
) =>
  [
    ...CcAccountStr.split(',')
      .filter(Boolean)
      .map((AccountID) => ({ AccountID, AccountType: 2 as const })),
    { AccountID: AcceptanceAccountStr, AccountType: 1 as const },
  ].map((row) => ({ ID: randomUUID(), ProcessAcceptanceID, ...row }))

const placeKey = ({ BuildingID, BuildingUnitID, FloorID, RoomID }: AcceptanceSite) =>
  [BuildingID, BuildingUnitID ?? NO_ID, FloorID ?? NO_ID, RoomID ?? NO_ID].join(' ')

interface Application {
  ProID: string
  ProcessAcceptanceID: string
  /** ID of the process item. */
  item: string
}

/**
 * Throws if the newest acceptance of a place for this process item is waiting, passed or rejected. After a rejection,
 * the applicant applies again in the old record.
 */
export function requirePlacesWithoutAcceptance(
  { store }: SignedCall,
  { ProID, ProcessAcceptanceID, item }: Application,
  sites: readonly AcceptanceSite[],
) {
  const placeKeys = new Set(sites.map(placeKey))
  const newest = new Map<string, StoredAcceptanceModel>()
  for (const { ProcessAcceptanceModel: model, ProcessAcceptanceSiteList } of store
    .table(processAcceptances)
    .where({ ProID })) {
    if (model.ProcessAcceptanceItemID !== item || model.ProcessAcceptanceID === ProcessAcceptanceID) continue
    for (const site of ProcessAcceptanceSiteList) {
      const known = newest.get(placeKey(site))
      if (placeKeys.has(placeKey(site)) && (!known || known.UpdateTime <= model.UpdateTime))
        newest.set(placeKey(site), model)
    }
  }
  const taken = [...newest.values()].find(({ Status }) => !isPlaceFreeForAcceptance(Status))
  if (taken) throwRefusal(`${taken.PositionStr}已申请验收，不能重复申请`)
}

/**
 * The places of an application, reduced to the fields that users may set. Throws if there are none, or if one lies
 * outside the project.
 */
export function checkAcceptancePlaces(
  { store }: SignedCall,
  ProID: string,
  sites: readonly AcceptanceSite[],
): AcceptanceSite[] {
  if (!sites.length) throwRefusal('请选择验收部位')
  return sites.map(({ BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName }) => {
    if (store.table(buildings).get(BuildingID ?? '')?.ProjectID !== ProID) throwRefusal('验收部位不在此项目中')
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
