import { randomUUID } from 'node:crypto'
import { type SignedCall, slashTime } from '../action'
import { once } from '../company/receipts'
import { defineTable } from '../store/table'

interface OfBatch {
  DesignInspectionBatchID: string
  [field: string]: unknown
}

export interface DesignBatch extends OfBatch {
  DesignInspectionTemplateID: string
  ParentProjectID: string
  IsClosed: boolean
}

export interface DesignCheckItem {
  DesignInspectionCheckItemID: string
  DesignInspectionTemplateID: string
  ParentID: string
  CheckItemName: string
  CreateTime: string
}

export interface DesignImage {
  FileUrl: string
  DesignInspectionProblemTrackingID?: string
  [field: string]: unknown
}

export interface DesignProblem {
  DesignInspectionCheckProblemID: string
  ParentProjectID: string
  Status: number
  images: DesignImage[]
  [field: string]: unknown
}

export interface DesignTracking {
  DesignInspectionProblemTrackingID: string
  DesignInspectionCheckProblemID: string
  images: DesignImage[]
  [field: string]: unknown
}

export const designBatches = defineTable<DesignBatch>('designBatch', 'DesignInspectionBatchID', { project: 'ParentProjectID' })
export const designPositions = defineTable<OfBatch & { PositionID: string }>('designPosition', 'PositionID', { by: 'DesignInspectionBatchID', of: designBatches })
export const departmentAccounts =
  defineTable<OfBatch & { DepartmentAccountID: string }>('departmentAccount', 'DepartmentAccountID', { by: 'DesignInspectionBatchID', of: designBatches })
export const designCheckItems = defineTable<DesignCheckItem>('designCheckItem', 'DesignInspectionCheckItemID', 'all')
export const designProblems = defineTable<DesignProblem>('designProblem', 'DesignInspectionCheckProblemID', { project: 'ParentProjectID' })
export const designTrackings = defineTable<DesignTracking>('designTracking', 'DesignInspectionProblemTrackingID', { by: 'DesignInspectionCheckProblemID', of: designProblems })

/** Released, voided or settled: such a problem asks nothing of anybody. */
export const doneStates: readonly number[] = [200, 255]

export interface DesignProblemWish {
  CheckProblemModel: { ParentProjectID: string; [field: string]: unknown }
  BaseInfoModel?: { ProblemImagesList?: DesignImage[] | null }
  saveLocalTime?: string
}

export function createDesignProblem(call: SignedCall, wish: DesignProblemWish): string {
  const table = call.store.table(designProblems)
  const fields = { ...wish.CheckProblemModel, images: wish.BaseInfoModel?.ProblemImagesList ?? [] }
  return once(call, 'design problem', wish.saveLocalTime, () => table.put({
    Status: 1, ...fields, DesignInspectionCheckProblemID: randomUUID(), CreaterID: call.asker.account.ID,
    CreaterName: call.asker.account.UserName, CreateTime: slashTime(),
  }).DesignInspectionCheckProblemID, id => { table.update(id, fields) })
}

export interface DesignTrackingWish {
  ProblemTracking: { DesignInspectionCheckProblemID: string; [field: string]: unknown }
  ProblemImagesList?: DesignImage[] | null
  saveLocalTime?: string
}

export function trackDesignProblem(call: SignedCall, wish: DesignTrackingWish): string {
  const table = call.store.table(designTrackings)
  const fieldsOf = (DesignInspectionProblemTrackingID: string) => ({
    ...wish.ProblemTracking, DesignInspectionProblemTrackingID,
    images: (wish.ProblemImagesList ?? []).map(image => ({ ...image, DesignInspectionProblemTrackingID })),
  })
  return once(call, 'design step', wish.saveLocalTime, () => table.put({
    ...fieldsOf(randomUUID()), CreaterName: call.asker.account.UserName, CreateTime: slashTime(),
  }).DesignInspectionProblemTrackingID, id => { table.update(id, fieldsOf(id)) })
}
