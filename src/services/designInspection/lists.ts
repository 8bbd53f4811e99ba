import { post, type ResponseObject } from '@/app/request'
import { serverAction, pagedAction } from '@/app/request/actions'
import type { DepartmentAccount, DesignBatch, DesignProblemModel } from './records'

interface BatchProblemsFilter {
  DesignInspectionBatchID: string
  OrderBy: 'CreateTime desc'
  /** Problems in this status are left out. */
  FilterStatus: number
  IsDeleted: 0
  /** Null: problems in any status, except `FilterStatus`. */
  Status: number | null
}

/** Requests all problems of a batch that match the filter, not only a page of them. */
export const DesignInspectionCheckProblemList = serverAction<BatchProblemsFilter, DesignProblemModel[] | null>(
  'DesignInspectionCheckProblemList',
)

/** Takes the ids of problems. Releases all of them, or none if the server refuses one. */
export const BatchUpdateProblem = serverAction<string[]>('BatchUpdateProblem')

/** `Type` 2: problems that the user has handled and that don't wait for him now. 3: problems of which he got a copy. */
export type DesignPageFilter = { OrderBy: 'CreateTime desc' } & (
  { Type: number } | { StatusList: number[]; DesignInspectionBatchID: string; IsDeleted: false }
)

export const GetPageDesignInspectionCheckProblem = pagedAction<DesignPageFilter, DesignProblemModel>(
  'GetPageDesignInspectionCheckProblem',
)

export interface CompanyBatchFilter {
  OrderBy: 'PlanDate DESC'
  IsDeleted: false
  CheckType: number
  /** Empty: all regions. */
  RegionOrgID: string
}

export const GetChekProblemPageAuthority = pagedAction<CompanyBatchFilter, DesignBatch>('GetChekProblemPageAuthority')

export interface BatchInformation {
  BatchModel: DesignBatch
  DepartmentAccountModelList: DepartmentAccount[]
}

export const GetDesignInspectionBatchInfos = serverAction<string, BatchInformation>('GetDesignInspectionBatchInfos')

/** `int1`: a status. `int2`: how many problems are in it. */
export interface DesignStatusCount {
  int1: number
  int2: number
}

/** `Key`: the share of settled problems. `Value`: the share of these that were settled in time. Both from 0 to 1. */
export interface DesignBatchRates {
  Key: number
  Value: number
}

export type StatusGroupsResponse = ResponseObject<DesignStatusCount[] | null> & { Callback: DesignBatchRates | null }

export const DSGetStatusGroup = (DesignInspectionBatchID: string) =>
  post<DesignStatusCount[] | null>('DSGetStatusGroup', {
    PostContent: { DesignInspectionBatchID, IsDeleted: 0 },
  }) as Promise<StatusGroupsResponse>

export interface DesignCheckItemCount {
  FirstCheckItemName: string
  ProblemCount: number
  /** The share of settled problems, from 0 to 1. */
  RectificaRate: number
}

export const GetCheckProblemItemInfoList = serverAction<string, DesignCheckItemCount[] | null>(
  'GetCheckProblemItemInfoList',
)
