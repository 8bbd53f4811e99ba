import { post, type ResponseObject } from '@/app/request'
import { action, paged } from '@/app/request/actions'
import type { DepartmentAccount, DesignBatch, DesignProblemModel } from './records'

interface BatchProblemsFilter {
  DesignInspectionBatchID: string
  OrderBy: 'CreateTime desc'
  /** Left out. */
  FilterStatus: number
  IsDeleted: 0
  /** Null: all others. */
  Status: number | null
}

/** All problems of a batch at once. */
export const DesignInspectionCheckProblemList = action<BatchProblemsFilter, DesignProblemModel[] | null>(
  'DesignInspectionCheckProblemList',
)

/** Releases problems: all of them, or none when one has changed meanwhile. */
export const BatchUpdateProblem = action<string[]>('BatchUpdateProblem')

/** `Type` 2: the user has acted, and nothing waits for him. 3: copied to him. */
export type DesignPageFilter = { OrderBy: 'CreateTime desc' } & (
  { Type: number } | { StatusList: number[]; DesignInspectionBatchID: string; IsDeleted: false }
)

export const GetPageDesignInspectionCheckProblem = paged<DesignPageFilter, DesignProblemModel>(
  'GetPageDesignInspectionCheckProblem',
)

export interface CompanyBatchFilter {
  OrderBy: 'PlanDate DESC'
  IsDeleted: false
  CheckType: number
  /** Empty: all regions. */
  RegionOrgID: string
}

export const GetChekProblemPageAuthority = paged<CompanyBatchFilter, DesignBatch>('GetChekProblemPageAuthority')

export interface BatchInformation {
  BatchModel: DesignBatch
  DepartmentAccountModelList: DepartmentAccount[]
}

export const GetDesignInspectionBatchInfos = action<string, BatchInformation>('GetDesignInspectionBatchInfos')

/** `int2` problems are in status `int1`. */
export interface StatusGroup {
  int1: number
  int2: number
}

/** How many were settled, and how many of these in time, as parts of 1. */
export interface BatchRates {
  Key: number
  Value: number
}

export type StatusGroups = ResponseObject<StatusGroup[] | null> & { Callback: BatchRates | null }

export const DSGetStatusGroup = (DesignInspectionBatchID: string) =>
  post<StatusGroup[] | null>('DSGetStatusGroup', {
    PostContent: { DesignInspectionBatchID, IsDeleted: 0 },
  }) as Promise<StatusGroups>

export interface CheckItemLine {
  FirstCheckItemName: string
  ProblemCount: number
  /** As a part of 1. */
  RectificaRate: number
}

export const GetCheckProblemItemInfoList = action<string, CheckItemLine[] | null>('GetCheckProblemItemInfoList')
