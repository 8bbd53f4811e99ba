import type {
  AcceptancePoint,
  CheckItem,
  CommonProblem,
  ContractRange,
  Parameter,
  ProcessAcceptanceItem,
  Profession,
  ProjectPic,
} from '../../src/services/baseData/records'
import type { MeasureChildItem, MeasureItem, PlannedPoints } from '../../src/services/measuredQuantity/records'
import type {
  InspectionItem,
  InspectionTemplate,
  InspectionTemplateClass,
} from '../../src/services/specialInspection/records'
import { defineTable } from '../store/table'

export type {
  AcceptancePoint,
  CheckItem,
  CommonProblem,
  ContractRange,
  Parameter,
  ProcessAcceptanceItem,
  Profession,
  ProjectPic,
}

/** An entry of a dictionary, e.g. a category of attachments or photos, or a role in an approval. */
export interface ParameterExt {
  ParameterExtID: string
  ParameterID: string
  ParameterExtName: string
  /** Depends on the dictionary: an explanation of the name, a unit or a code. */
  ParameterExtValue: string
  /**
   * For a role: which kinds of organisation can fill it, as the text of a list, e.g. "[2]" for supervisors. For
   * epidemic supplies: the formula for the amount needed.
   */
  Value?: string
  /** The entry to which this one belongs: a pile type, or the trade of a kind of worker. */
  ParameterValueID?: string
  /** The group to which the entry belongs. Without it, all groups have the entry. */
  TopOrgID?: string
  ItemName: string
  Number: number
  IsMust: boolean
}

/** A template with the check items for a special inspection. */
export interface InspectionTemplateRecord extends InspectionTemplate {
  IsDeleted: boolean
  CreateTime: string
}

export const professions = defineTable<Profession>('profession', 'ProfessionID', 'all')
export const checkItems = defineTable<CheckItem>('checkItem', 'CheckItemID', 'all')
export const commonProblems = defineTable<CommonProblem>('commonProblem', 'ProblemID', 'all')
export const processItems = defineTable<ProcessAcceptanceItem>('processItem', 'ProcessAcceptanceItemID', 'all')
export const acceptancePoints = defineTable<AcceptancePoint>('acceptancePoint', 'AcceptancePointID', 'all')
export const settingParameters = defineTable<Parameter>('parameter', 'ParameterID', 'all')
export const designParameters = defineTable<Parameter>('designParameter', 'ParameterID', 'all')
export const parameterExtensions = defineTable<ParameterExt>('parameterExt', 'ParameterExtID', 'all')
export const measureItems = defineTable<MeasureItem>('measureItem', 'MeasureItemID', 'all')
export const measureChildItems = defineTable<MeasureChildItem>('measureChildItem', 'MeasureChildItemID', 'all')
export const plannedPoints = defineTable<PlannedPoints>('plannedPoints', 'ID', { project: 'ProID' })
export const inspectionTemplates = defineTable<InspectionTemplateRecord>(
  'inspectionTemplate',
  'InspectionTemplateID',
  'all',
)
export const inspectionTemplateClasses = defineTable<InspectionTemplateClass>(
  'inspectionClass',
  'InspectionTemplateChildID',
  'all',
)
export const inspectionItems = defineTable<InspectionItem>('inspectionItem', 'InspectionCheckItemID', 'all')
export const contractRanges = defineTable<ContractRange>('contractRange', 'ContractRangeID', { project: 'ProID' })
export const projectDrawings = defineTable<ProjectPic>('projectPic', 'ProjectPicID', { project: 'ProID' })
