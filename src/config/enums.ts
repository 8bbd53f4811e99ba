import { changeCompletionStates } from '@/services/changeOrders/states'
import { problemFollowUpStates, problemStates, problemStepTexts } from '@/services/checkProblems/states'
import { equipmentStates } from '@/services/constructionEquipment/states'
import { designProblemStates, designStepTexts } from '@/services/designInspection/states'
import { houseInspectionStates, houseProblemStepLabels } from '@/services/houseProblems/states'
import {
  materialStates,
  materialTrackTypes,
  sealedSampleStates,
  materialSupplyTypes,
  laboratoryTestStates,
} from '@/services/materialAcceptance/states'
import { pileStates } from '@/services/pileFoundation/states'
import { acceptanceCellStates } from '@/services/processAcceptance/states'
import { stationStates } from '@/services/stationManagement/states'
import { approvalDocumentStates } from '@/services/workflow/states'
import { AZURE, BRICK, DARK_GREY, GREY, ORANGE, SERIES_COLORS, TEAL } from '@/style/colors'

export interface Status {
  text: string
  color: string
  /** The text colour of a label that has `color` as its background. */
  textColor?: string
}

export interface TrackingStepLabel {
  text: string
  icon: string
  /** The result of the step, for example "已整改" for the step "整改回复". */
  value?: string
}

/** Statuses by their numbers. An unknown number has no entry: each page has its own fallback. */
export type StatusTable<Entry = Status> = Readonly<Record<number, Entry | undefined>>

const statusTables = {
  MATERIAL_ACCEPTANCE_STATUS: materialStates,
  MATERIAL_ACCEPTANCE_INSPECTION_STATUS: laboratoryTestStates,
  MATERIAL_ACCEPTANCE_SUPPLY_TYPE: materialSupplyTypes,
  MATERIAL_ACCEPTANCE_TRACK_STATUS: materialTrackTypes,
  MATERIAL_SAMPLE_STATUS_ENUM: sealedSampleStates,
  ContactStatus: approvalDocumentStates,
  CompleteStatus: changeCompletionStates,
  ContractSettlementStatus: approvalDocumentStates,
  CHECK_PROBLEM_STATUS: problemStates,
  CHECK_PROBLEM_RECORD_STATUS: problemStepTexts,
  HOUSE_INSPECTION_PROBLEM_STATUS: houseInspectionStates,
  DSStatus: designProblemStates,
  DsTrackingStatus: designStepTexts,
  StationStatus: stationStates,
  ProblemStatus: problemFollowUpStates,
  PROCESS_ACCEPTANCE: acceptanceCellStates,
  CONSTRUCTION_EQUIPMENT_STATUS: equipmentStates,
  PILE_FOUNDATION_STATUS: pileStates,
}

export const ENUMS = {
  ...(statusTables as { readonly [Name in keyof typeof statusTables]: StatusTable }),
  HOUSE_INSPECTION_PROBLEM_TRACK_STATUS: houseProblemStepLabels,
  /** Colours for the series of a chart, in their order. */
  analysisColorList: [
    SERIES_COLORS.CORNFLOWER,
    SERIES_COLORS.MINT,
    SERIES_COLORS.SALMON,
    SERIES_COLORS.YELLOW,
    '#FF5850',
    '#8150FF',
    '#5FC964',
    '#D867F6',
    '#2B22FE',
    '#418CE2',
    '#67B9CF',
    DARK_GREY,
  ],
  /** Colours for the types of bills, in their order. */
  InvoiceRegisterColors: [ORANGE, TEAL, BRICK, AZURE, GREY],
}
