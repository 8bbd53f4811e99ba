import { completionStates } from '@/services/changeOrders/states'
import { followedStates, problemStates, problemSteps } from '@/services/checkProblems/states'
import { equipmentStates } from '@/services/constructionEquipment/states'
import { designStates, designSteps } from '@/services/designInspection/states'
import { inspectionStates, inspectionSteps } from '@/services/houseProblems/states'
import {
  materialStates,
  materialSteps,
  sampleStates,
  supplyTypes,
  testStates,
} from '@/services/materialAcceptance/states'
import { pileStates } from '@/services/pileFoundation/states'
import { cellStates } from '@/services/processAcceptance/states'
import { stationStates } from '@/services/stationManagement/states'
import { documentStates } from '@/services/workflow/states'
import { AZURE, BRICK, DARK_GREY, GREY, ORANGE, SERIES, TEAL } from '@/style/colors'

export interface Status {
  text: string
  color: string
  /** The text colour of a label that has `color` as its background. */
  textColor?: string
}

export interface TrackStatus {
  text: string
  icon: string
  /** A second text for the same step. */
  value?: string
}

/** Statuses by their numbers. An unknown number has no entry: each page has its own fallback. */
export type StatusTable<Entry = Status> = Readonly<Record<number, Entry | undefined>>

const statusTables = {
  MATERIAL_ACCEPTANCE_STATUS: materialStates,
  MATERIAL_ACCEPTANCE_INSPECTION_STATUS: testStates,
  MATERIAL_ACCEPTANCE_SUPPLY_TYPE: supplyTypes,
  MATERIAL_ACCEPTANCE_TRACK_STATUS: materialSteps,
  MATERIAL_SAMPLE_STATUS_ENUM: sampleStates,
  ContactStatus: documentStates,
  CompleteStatus: completionStates,
  ContractSettlementStatus: documentStates,
  CHECK_PROBLEM_STATUS: problemStates,
  CHECK_PROBLEM_RECORD_STATUS: problemSteps,
  HOUSE_INSPECTION_PROBLEM_STATUS: inspectionStates,
  DSStatus: designStates,
  DsTrackingStatus: designSteps,
  StationStatus: stationStates,
  ProblemStatus: followedStates,
  PROCESS_ACCEPTANCE: cellStates,
  CONSTRUCTION_EQUIPMENT_STATUS: equipmentStates,
  PILE_FOUNDATION_STATUS: pileStates,
}

export const ENUMS = {
  ...(statusTables as { readonly [Name in keyof typeof statusTables]: StatusTable }),
  HOUSE_INSPECTION_PROBLEM_TRACK_STATUS: inspectionSteps,
  /** Colours for the series of a chart, in their order. */
  analysisColorList: [
    SERIES.CORNFLOWER,
    SERIES.MINT,
    SERIES.SALMON,
    SERIES.YELLOW,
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
