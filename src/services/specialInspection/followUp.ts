import { listOf, paged } from '@/app/request/actions'
import type { InspectionBatchModel } from './records'

interface BatchFilter {
  RegionOrgID?: string
  OrderBy: string
  Type?: number
  CheckType?: number
  IsClosed: false
  IsDeleted: false
  IsOpenScore: false
}

const OPEN = { IsClosed: false, IsDeleted: false, IsOpenScore: false } as const

export const GetMyInspectionBatchList = listOf<BatchFilter, InspectionBatchModel>('GetMyInspectionBatchList')
export const GetPageInspectionBatch = paged<BatchFilter, InspectionBatchModel>('GetPageInspectionBatch')
export const GetPageWithRegion = paged<BatchFilter, InspectionBatchModel>('GetPageWithRegion')

const EVERYTHING = { PageNumber: 1, PageSize: 10_000 }

/** Those that concern the user. 0: something waits for him. 1: he has done his part. 2: copied to him. */
export const batchesOfUser = (Type: number, RegionOrgID: string) =>
  GetMyInspectionBatchList({ ...(RegionOrgID && { RegionOrgID }), OrderBy: 'CreateTime desc', Type, ...OPEN })

/** Those of the company, by the level at which they were made. */
export const batchesOfCompany = async (CheckType: number, RegionOrgID: string) =>
  (
    await (RegionOrgID ? GetPageWithRegion : GetPageInspectionBatch)(
      { CheckType, OrderBy: 'PlanDate DESC', RegionOrgID, ...OPEN },
      EVERYTHING,
    )
  ).Items
