import { serverAction, pagedAction } from '@/app/request/actions'
import { GetParameterSettingsExt } from '@/services/dictionaries'
import { assertStepNotLate } from '@/sync/seen'
import { eventsOfMaterialBatch } from './happenings'
import type {
  AcceptancePersons,
  MaterialAcceptanceItem,
  MaterialAcceptanceModel,
  MaterialAcceptanceRecord,
  MaterialApplication,
  MaterialStepContent,
} from './records'

export * from './classes'
export * from './drafts'
export { eventsOfMaterialBatch, lastSeenMaterialBatchEventId } from './happenings'
export * from './records'
export * from './rules'

export const getMaterialAcceptanceDetail = serverAction<string, MaterialAcceptanceRecord>('getMaterialAcceptanceDetail')

/**
 * Reads the batch before a step on it. Throws if another user has acted on it since the event with the id `seen`. Checks
 * only steps on site or, with `inLaboratory`, only test results.
 */
export async function readUnchangedMaterialBatch(
  id: string,
  seen: string,
  inLaboratory = false,
): Promise<MaterialAcceptanceModel> {
  const { MaterialAcceptanceModel: batch, TrackList } = await getMaterialAcceptanceDetail(id)
  const happened = eventsOfMaterialBatch(TrackList ?? [], inLaboratory)
  await assertStepNotLate(seen, () => Promise.resolve({ happened }))
  return batch
}

export interface MaterialFilter {
  OrderBy: string
  AcceptanceName: string | null
  ProjectID: string
  SupervisorID: string | null
  ConstructionID: string | null
  IsDeleted: false
  Status?: string | number
  SupplyCategoryType?: string | number
  /** Finds batches of this type and of its subtypes. */
  MaterialTypeID?: string
}

export const getPageByMaterialAcceptanceList = pagedAction<MaterialFilter, MaterialAcceptanceModel>(
  'getPageByMaterialAcceptanceList',
)

/**
 * 1: batches that wait for the user's organisation. 2: batches on which the user has acted. 3: batches of which he gets
 * a copy.
 */
export const GetMaterialAcceptancePage = pagedAction<1 | 2 | 3, MaterialAcceptanceModel>('GetMaterialAcceptancePage')

/** Returns the id of the new record. */
export const createMaterialAcceptance = serverAction<MaterialApplication, string>('createMaterialAcceptance')
export const updateMaterialAcceptance = serverAction<MaterialApplication>('updateMaterialAcceptance')
export const UpdateInfoMaterialAcceptance = serverAction<AcceptancePersons>('UpdateInfoMaterialAcceptance')

export const materialAcceptanceArrival = serverAction<
  MaterialStepContent & { MaterialAcceptanceItemList: MaterialAcceptanceItem[] }
>('materialAcceptanceArrival')

interface Check extends MaterialStepContent {
  IsPass: boolean
  IsInspection: boolean
}

export const materialAcceptanceFirstTestQualific = serverAction<Check>('materialAcceptanceFirstTestQualific')
export const materialAcceptancePassFirstTest = serverAction<Check>('materialAcceptancePassFirstTest')

/** `IsAcceptance` 1: accepted. 2: failed, leaves the site. 3: failed, downgraded to a less demanding use. */
export const materialAcceptancePass = serverAction<
  MaterialStepContent & { IsAcceptance: string | number; IsInspection: boolean }
>('materialAcceptancePass')
/** `IsExit` 1: the batch leaves the site. 2: it is downgraded to a less demanding use. */
export const materialAcceptanceNotPass = serverAction<MaterialStepContent & { IsExit: 1 | 2 }>(
  'materialAcceptanceNotPass',
)
export const MaterialAcceptanceCancel = serverAction<MaterialStepContent>('MaterialAcceptanceCancel')
export const MaterialAcceptanceReInspection = serverAction<MaterialStepContent>('MaterialAcceptanceReInspection')

/** `IsInspection` 1: passed. 2: failed, a second test follows. 3: failed, the owner decides on the batch. */
export const materialAcceptanceInspection = serverAction<MaterialStepContent & { IsInspection: 1 | 2 | 3 }>(
  'materialAcceptanceInspection',
)
/** Turns the requirement of a laboratory test on or off. */
export const MaterialAcceptanceUpdateInspection = serverAction<string>('MaterialAcceptanceUpdateInspection')
/** Starts a new batch in place of one that has left the site, and returns its id. */
export const ReSupplyMaterialAcceptance = serverAction<string, string>('ReSupplyMaterialAcceptance')

/** Parties that may have to take certain types of photos: contractor, supervisor, owner. */
export type MaterialPhotoParty = '施工单位' | '监理单位' | '建设单位'

const PHOTO_TYPES = 'fdcdaec4-77c5-4a89-9610-131ad5f3a34a'

export const fetchMaterialPhotoTypes = (ItemName: MaterialPhotoParty) =>
  GetParameterSettingsExt({ ParameterID: PHOTO_TYPES, OrderBy: 'Number asc', ItemName })
