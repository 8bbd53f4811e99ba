import { problemStates, problemSteps } from '@/services/checkProblems/states'

export interface Status {
  text: string
  color: string
  /** The colour of the label where `color` is its background. */
  textColor?: string
}

export interface TrackStatus {
  text: string
  icon: string
  /** A second label. */
  value?: string
}

/** A number that the table lacks has no entry: each page has its own fallback. */
export type StatusTable<Entry = Status> = Readonly<Record<number, Entry | undefined>>

const statusTables = {
  MATERIAL_ACCEPTANCE_STATUS: {
    1: { text: '待到货确认', color: '#FD0C21' },
    2: { text: '待监理验收', color: '#0096F9' },
    3: { text: '待甲方验收', color: '#0096F9' },
    4: { text: '验收合格', color: '#00AF66' },
    5: { text: '验收不合格', color: '#FD0C21' },
    6: { text: '待退场确认', color: '#FFA800' },
    7: { text: '已退场', color: '#999999' },
    8: { text: '降级使用', color: '#0096F9' },
    255: { text: '已作废', color: '#999999' },
  },
  MATERIAL_ACCEPTANCE_INSPECTION_STATUS: {
    1: { text: '送检中', color: '#FFA800' },
    2: { text: '送检合格', color: '#00AF66' },
    3: { text: '送检不合格', color: '#FD0C21' },
    4: { text: '二次送检中', color: '#FFA800' },
  },
  MATERIAL_ACCEPTANCE_SUPPLY_TYPE: {
    1: { text: '甲供', color: '#00AF66' },
    2: { text: '乙供', color: '#0096F9' },
    3: { text: '甲定乙供', color: '#FFA800' },
  },
  MATERIAL_ACCEPTANCE_TRACK_STATUS: {
    1: { text: '到货确认', color: '#303030' },
    2: { text: '初验合格', color: '#00AF66' },
    3: { text: '验收合格', color: '#00AF66' },
    4: { text: '验收不合格', color: '#FD0C21' },
    5: { text: '验收不合格并退场', color: '#FD0C21' },
    6: { text: '同意退场', color: '#0096F9' },
    7: { text: '降级使用', color: '#0096F9' },
    8: { text: '送检合格', color: '#00AF66' },
    9: { text: '送检不合格', color: '#FD0C21' },
    10: { text: '送检不合格', color: '#FD0C21' },
    11: { text: '打回重新报验', color: '#FD0C21' },
    255: { text: '作废', color: '#BFBFBF' },
  },
  MATERIAL_SAMPLE_STATUS_ENUM: {
    1: { text: '草稿', color: '#FF0000' },
    2: { text: '审批中', color: '#FFA800' },
    3: { text: '已审批', color: '#00AF66' },
    255: { text: '已作废', color: '#BFBFBF' },
  },
  ContactStatus: {
    1: { text: '草稿', color: '#ed3f14' },
    2: { text: '项目现场确认中', color: '#ff9900' },
    3: { text: '甲方内部审批中', color: '#ff9900' },
    4: { text: '审批通过', color: '#59BBA4' },
    5: { text: '审批不通过', color: '#ed3f14' },
    255: { text: '作废', color: '#BFBFBF' },
  },
  CompleteStatus: {
    1: { text: '草稿', color: '#ed3f14' },
    2: { text: '项目现场确认中', color: '#ff9900' },
    3: { text: '完工确认审批中', color: '#ff9900' },
    4: { text: '待确价审批', color: '#ff9900' },
    5: { text: '确价审批中', color: '#ff9900' },
    6: { text: '已确价', color: '#59BBA4' },
    255: { text: '作废', color: '#BFBFBF' },
  },
  ContractSettlementStatus: {
    1: { text: '草稿', color: '#ed3f14' },
    2: { text: '项目现场确认中', color: '#ff9900' },
    3: { text: '甲方内部审批中', color: '#ff9900' },
    4: { text: '审批通过', color: '#59BBA4' },
    5: { text: '审批不通过', color: '#ed3f14' },
    255: { text: '作废', color: '#BFBFBF' },
  },
  CHECK_PROBLEM_STATUS: problemStates,
  CHECK_PROBLEM_RECORD_STATUS: problemSteps,
  HOUSE_INSPECTION_PROBLEM_STATUS: {
    1: { text: '待指派', color: '#FF9900' },
    2: { text: '待整改', color: '#FF0000' },
    3: { text: '待销项', color: '#3399FF' },
    4: { text: '已销项', color: '#66CC00' },
    5: { text: '已作废', color: '#eeeeee' },
    6: { text: '非正常关闭', color: '#000000' },
  },
  DSStatus: {
    1: { text: '待整改', color: '#E93F34' },
    2: { text: '待销项', color: '#2C8FEA' },
    3: { text: '已销项', color: '#59BBA4' },
    4: { text: '待指派', color: '#ff9900' },
    255: { text: '已作废', color: '#BFBFBF' },
  },
  DsTrackingStatus: {
    1: { text: '创建记录', color: '#0096F9' },
    2: { text: '问题沟通', color: '#303030' },
    3: { text: '整改回复', color: '#FFA800' },
    4: { text: '同意销项', color: '#00AF66' },
    5: { text: '不同意销项', color: '#FD0C21' },
    6: { text: '作废问题', color: '#303030' },
    7: { text: '问题审核', color: '#FFA800' },
    8: { text: '编辑记录', color: '#FD0C21' },
  },
  StationStatus: {
    1: { text: '交接中', color: '#FF9900' },
    2: { text: '已完成', color: '#59BBA4' },
    255: { text: '作废', color: '#BFBFBF' },
  },
  ProblemStatus: {
    1: { text: '待整改', color: '#E93F34' },
    2: { text: '待销项', color: '#2C8FEA' },
    3: { text: '待指派', color: '#ff9900' },
    200: { text: '已销项', color: '#59BBA4' },
    255: { text: '已作废', color: '#BFBFBF' },
  },
  PROCESS_ACCEPTANCE: {
    1: { text: '待验收', color: '#FFA800', textColor: '#ffffff' },
    2: { text: '验收通过', color: '#00AF66', textColor: '#ffffff' },
    200: { text: '验收不通过', color: '#ed3f14', textColor: '#ffffff' },
    255: { text: '作废', color: '#FFFFFF', textColor: '#000000' },
    300: { text: '未知', color: '#FFFFFF', textColor: '#000000' },
  },
  CONSTRUCTION_EQUIPMENT_STATUS: {
    1: { text: '正常', color: '#00AF66' },
    2: { text: '异常', color: '#FFA800' },
    4: { text: '预警', color: '#FD0C21' },
    [-1]: { text: '未知', color: '#000000' },
  },
  PILE_FOUNDATION_STATUS: {
    1: { text: '未申报', color: '#FD0C21' },
    2: { text: '已申报', color: '#00AF66' },
  },
}

const houseInspectionTracks: StatusTable<TrackStatus> = {
  1: { text: '创建记录', icon: 'ios-checkmark' },
  2: { text: '问题沟通', icon: 'ios-checkmark' },
  3: { text: '整改回复', icon: 'ios-checkmark', value: '已整改' },
  4: { text: '同意销项', icon: 'ios-checkmark', value: '复验合格' },
  5: { text: '不同意销项', icon: 'ios-close' },
  6: { text: '作废问题', icon: 'ios-close' },
  7: { text: '退回问题', icon: 'ios-close' },
  8: { text: '关闭问题', icon: 'ios-close' },
  9: { text: '问题指派', icon: 'ios-checkmark' },
}

export const ENUMS = {
  ...(statusTables as { readonly [Name in keyof typeof statusTables]: StatusTable }),
  HOUSE_INSPECTION_PROBLEM_TRACK_STATUS: houseInspectionTracks,
  /** The series of a chart, in their order. */
  analysisColorList: [
    '#708EEB', '#5FC999', '#F68E67', '#FFC050', '#FF5850', '#8150FF',
    '#5FC964', '#D867F6', '#2B22FE', '#418CE2', '#67B9CF', '#999999',
  ],
  /** The types of bills, in their order. */
  InvoiceRegisterColors: ['#ff9900', '#59BBA4', '#E93F34', '#2C8FEA', '#BFBFBF'],
}
