import { listAction, pagedAction } from '@/app/request/actions'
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

export const GetMyInspectionBatchList = listAction<BatchFilter, InspectionBatchModel>('GetMyInspectionBatchList')
export const GetPageInspectionBatch = pagedAction<BatchFilter, InspectionBatchModel>('GetPageInspectionBatch')
export const GetPageWithRegion = pagedAction<BatchFilter, InspectionBatchModel>('GetPageWithRegion')

const EVERYTHING = { PageNumber: 1, PageSize: 10_000 }

/** Requests the user's batches. `Type` 0: they wait for him. 1: he has handled them. 2: he got a copy. */
export const fetchInspectionBatchesOfUser = (Type: number, RegionOrgID: string) =>
  GetMyInspectionBatchList({ ...(RegionOrgID && { RegionOrgID }), OrderBy: 'CreateTime desc', Type, ...OPEN })

/** Requests the company's batches. `CheckType` 1: inspected by the group. 2: by a region. 3: by a project. */
export const fetchInspectionBatchesOfCompany = async (CheckType: number, RegionOrgID: string) =>
  (
    await (RegionOrgID ? GetPageWithRegion : GetPageInspectionBatch)(
      { CheckType, OrderBy: 'PlanDate DESC', RegionOrgID, ...OPEN },
      EVERYTHING,
    )
  ).Items
