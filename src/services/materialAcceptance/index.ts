import { action, paged } from '@/app/request/actions'
import { GetParameterSettingsExt } from '@/services/dictionaries'
import { assertSeen } from '@/sync/seen'
import { happenedToBatch } from './happenings'
import type {
  AcceptancePersons,
  MaterialAcceptanceItem,
  MaterialAcceptanceModel,
  MaterialAcceptanceRecord,
  MaterialApplication,
  MaterialStep,
} from './records'

export * from './classes'
export * from './drafts'
export { happenedToBatch, seenTracks } from './happenings'
export * from './records'
export * from './rules'

export const getMaterialAcceptanceDetail = action<string, MaterialAcceptanceRecord>('getMaterialAcceptanceDetail')

/** Throws if another user has taken a step since the event with the id `seen`. */
export const assertMaterialSeen = (id: string, seen: string, inLaboratory = false): Promise<void> =>
  assertSeen(seen, async () => happenedToBatch((await getMaterialAcceptanceDetail(id)).TrackList ?? [], inLaboratory))

export interface MaterialFilter {
  OrderBy: string
  AcceptanceName: string | null
  ProjectID: string
  SupervisorID: string | null
  ConstructionID: string | null
  IsDeleted: false
  Status?: string | number
  SupplyCategoryType?: string | number
  /** Also finds batches of the types below this one. */
  MaterialTypeID?: string
}

export const getPageByMaterialAcceptanceList = paged<MaterialFilter, MaterialAcceptanceModel>(
  'getPageByMaterialAcceptanceList',
)

/**
 * 1: batches that wait for the user's organisation. 2: batches on which the user has acted. 3: batches of which he gets
 * a copy.
 */
export const GetMaterialAcceptancePage = paged<1 | 2 | 3, MaterialAcceptanceModel>('GetMaterialAcceptancePage')

/** Returns the id of the new record. */
export const createMaterialAcceptance = action<MaterialApplication, string>('createMaterialAcceptance')
export const updateMaterialAcceptance = action<MaterialApplication>('updateMaterialAcceptance')
export const UpdateInfoMaterialAcceptance = action<AcceptancePersons>('UpdateInfoMaterialAcceptance')

export const materialAcceptanceArrival = action<
  MaterialStep & { MaterialAcceptanceItemList: MaterialAcceptanceItem[] }
>('materialAcceptanceArrival')

interface Check extends MaterialStep {
  IsPass: boolean
  IsInspection: boolean
}

export const materialAcceptanceFirstTestQualific = action<Check>('materialAcceptanceFirstTestQualific')
export const materialAcceptancePassFirstTest = action<Check>('materialAcceptancePassFirstTest')

/** `IsAcceptance` 1: accepted. 2: failed, leaves the site. 3: failed, put to a lesser use. */
export const materialAcceptancePass = action<MaterialStep & { IsAcceptance: string | number; IsInspection: boolean }>(
  'materialAcceptancePass',
)
/** `IsExit` 1: the batch leaves the site. 2: it is put to a lesser use. */
export const materialAcceptanceNotPass = action<MaterialStep & { IsExit: 1 | 2 }>('materialAcceptanceNotPass')
export const MaterialAcceptanceCancel = action<MaterialStep>('MaterialAcceptanceCancel')
export const MaterialAcceptanceReInspection = action<MaterialStep>('MaterialAcceptanceReInspection')

/** `IsInspection` 1: passed. 2: failed, a second test follows. 3: failed, the batch leaves the site. */
export const materialAcceptanceInspection = action<MaterialStep & { IsInspection: 1 | 2 | 3 }>(
  'materialAcceptanceInspection',
)
/** Turns the requirement of a laboratory test on or off. */
export const MaterialAcceptanceUpdateInspection = action<string>('MaterialAcceptanceUpdateInspection')
/** Starts a new batch in place of one that has left the site, and returns its id. */
export const ReSupplyMaterialAcceptance = action<string, string>('ReSupplyMaterialAcceptance')

/** Parties that may have to take certain types of photos: contractor, supervisor, owner. */
export type PhotoParty = '施工单位' | '监理单位' | '建设单位'

const PHOTO_TYPES = 'fdcdaec4-77c5-4a89-9610-131ad5f3a34a'

export const materialPhotoTypes = (ItemName: PhotoParty) =>
  GetParameterSettingsExt({ ParameterID: PHOTO_TYPES, OrderBy: 'Number asc', ItemName })
