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
import type { InspectionItem, InspectionTemplate, TemplateClass } from '../../src/services/specialInspection/records'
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

/** Categories of an attachment, a photo or a role, which a kind of document asks for. */
export interface ParameterExt {
  ParameterExtID: string
  ParameterID: string
  ParameterExtName: string
  /** What the name means, for somebody who asks. */
  ParameterExtValue: string
  /** Text of a list, in dictionaries of roles: the kinds of organisation whose people can fill one. */
  Value?: string
  /** The pile type, in dictionaries that are kept for each of them. */
  ParameterValueID?: string
  /** The only group that has the entry; without it, all have it. */
  TopOrgID?: string
  ItemName: string
  Number: number
  IsMust: boolean
}

/** What a batch is inspected by. */
export interface InspectionTemplateRecord extends InspectionTemplate {
  IsDeleted: boolean
  CreateTime: string
}

export const professions = defineTable<Profession>('profession', 'ProfessionID', 'all')
export const checkItems = defineTable<CheckItem>('checkItem', 'CheckItemID', 'all')
export const commonProblems = defineTable<CommonProblem>('commonProblem', 'ProblemID', 'all')
export const processItems = defineTable<ProcessAcceptanceItem>('processItem', 'ProcessAcceptanceItemID', 'all')
export const acceptancePoints = defineTable<AcceptancePoint>('acceptancePoint', 'AcceptancePointID', 'all')
export const parameters = defineTable<Parameter>('parameter', 'ParameterID', 'all')
export const designParameters = defineTable<Parameter>('designParameter', 'ParameterID', 'all')
export const parameterExts = defineTable<ParameterExt>('parameterExt', 'ParameterExtID', 'all')
export const measureItems = defineTable<MeasureItem>('measureItem', 'MeasureItemID', 'all')
export const measureChildItems = defineTable<MeasureChildItem>('measureChildItem', 'MeasureChildItemID', 'all')
export const plannedPoints = defineTable<PlannedPoints>('plannedPoints', 'ID', { project: 'ProID' })
export const inspectionTemplates = defineTable<InspectionTemplateRecord>(
  'inspectionTemplate',
  'InspectionTemplateID',
  'all',
)
export const inspectionClasses = defineTable<TemplateClass>('inspectionClass', 'InspectionTemplateChildID', 'all')
export const inspectionItems = defineTable<InspectionItem>('inspectionItem', 'InspectionCheckItemID', 'all')
export const contractRanges = defineTable<ContractRange>('contractRange', 'ContractRangeID', { project: 'ProID' })
export const projectPics = defineTable<ProjectPic>('projectPic', 'ProjectPicID', { project: 'ProID' })
