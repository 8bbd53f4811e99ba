import {
  MaterialAcceptanceCancel,
  materialAcceptanceFirstTestQualific,
  materialAcceptanceNotPass,
  materialAcceptancePass,
  materialAcceptancePassFirstTest,
  MaterialAcceptanceReInspection,
  type MaterialStepContent,
  type MaterialStepName,
  type MaterialPhotoParty,
} from '@/services/materialAcceptance'

/** The form for a step on a batch: its texts, its fields and its request. */
export interface MaterialStepForm {
  /** Label of the action on the detail page: in its menu with `inMenu`, otherwise on a button. */
  text: string
  inMenu?: true
  /** Identifies the form in the page's query, together with `submitType` if that is set. */
  type: string
  submitType?: number
  title: string
  /** The form asks for the photo types of this party. Without `party`, photos have no types. */
  party?: MaterialPhotoParty
  needsPhoto?: true
  needsNote?: true
  /**
   * When the form asks whether a laboratory test is required: always, unless the page's query has `hideSwitch`, or only
   * if the query has `noSupervisor`.
   */
  switch?: 'always' | 'unlessHidden' | 'withoutSupervisor'
  hint?: string
  send: (step: MaterialStepContent, IsInspection: boolean, saveLocalTime: string) => Promise<unknown>
}

const MATERIAL_HINT = '进场材料需核对品牌、规格型号、厂家自检合格证明、有效的质量文件(资料报告)，且与材料样板相符'

const firstCheck =
  (IsPass: boolean): MaterialStepForm['send'] =>
  (step, IsInspection, saveLocalTime) =>
    materialAcceptanceFirstTestQualific({ ...step, IsPass, IsInspection }, { saveLocalTime })
const finalCheck =
  (IsPass: boolean): MaterialStepForm['send'] =>
  (step, IsInspection, saveLocalTime) =>
    materialAcceptancePassFirstTest({ ...step, IsPass, IsInspection }, { saveLocalTime })
const verdict =
  (IsAcceptance: string): MaterialStepForm['send'] =>
  (step, IsInspection, saveLocalTime) =>
    materialAcceptancePass({ ...step, IsAcceptance, IsInspection }, { saveLocalTime })
const exit =
  (IsExit: 1 | 2): MaterialStepForm['send'] =>
  (step, _, saveLocalTime) =>
    materialAcceptanceNotPass({ ...step, IsExit }, { saveLocalTime })

const PASS = '验收合格'
const EXIT_WISH = { text: '验收不合格并申请退场', inMenu: true, title: '申请退场', needsPhoto: true } as const
const EXIT = '验收不合格 - 退场'
const DOWNGRADE = '验收不合格 - 降级使用'

export const materialStepForms: Partial<Record<MaterialStepName, MaterialStepForm>> = {
  passFirst: {
    text: PASS,
    type: 'FirstTestQualific',
    submitType: 0,
    title: '材料初检合格',
    party: '监理单位',
    needsPhoto: true,
    switch: 'unlessHidden',
    hint: MATERIAL_HINT,
    send: firstCheck(true),
  },
  failFirst: { ...EXIT_WISH, type: 'FirstTestQualific', submitType: 1, send: firstCheck(false) },
  passFinally: {
    text: PASS,
    type: 'AcceptancePassFirstTest',
    submitType: 0,
    title: '材料验收合格',
    needsPhoto: true,
    switch: 'always',
    hint: MATERIAL_HINT,
    send: finalCheck(true),
  },
  failFinally: { ...EXIT_WISH, type: 'AcceptancePassFirstTest', submitType: 1, send: finalCheck(false) },
  accept: {
    text: PASS,
    type: 'AcceptancePass',
    submitType: 1,
    title: '材料验收合格',
    party: '建设单位',
    switch: 'withoutSupervisor',
    hint: MATERIAL_HINT,
    send: verdict('1'),
  },
  failWithExit: { text: EXIT, inMenu: true, type: 'AcceptancePass', submitType: 2, title: EXIT, send: verdict('2') },
  failWithDowngrade: {
    text: DOWNGRADE,
    inMenu: true,
    type: 'AcceptancePass',
    submitType: 3,
    title: DOWNGRADE,
    send: verdict('3'),
  },
  agreeToExit: { text: EXIT, inMenu: true, type: 'AcceptanceNotPass', submitType: 0, title: '退场确认', send: exit(1) },
  downgrade: {
    text: DOWNGRADE,
    inMenu: true,
    type: 'AcceptanceNotPass',
    submitType: 1,
    title: '降级使用',
    needsPhoto: true,
    hint: '需说明降级使用的原因',
    send: exit(2),
  },
  sendBack: {
    text: '打回重新报验',
    inMenu: true,
    type: 'ReworkApply',
    title: '打回重新报验',
    needsNote: true,
    hint: '请输入打回原因',
    send: (step, _, saveLocalTime) => MaterialAcceptanceReInspection(step, { saveLocalTime }),
  },
  cancel: {
    text: '作废',
    inMenu: true,
    type: 'MaterialCancel',
    title: '材料作废',
    needsNote: true,
    hint: '请输入作废原因',
    send: (step, _, saveLocalTime) => MaterialAcceptanceCancel(step, { saveLocalTime }),
  },
}

/** Finds a form by the page's query. `submitType` counts only where several forms have the same type. */
export const findMaterialStepForm = (type: string, submitType: string) =>
  Object.values(materialStepForms).find(
    (form) => form.type === type && (form.submitType === undefined || String(form.submitType) === submitType),
  )

/** Whether the step is the supervisor's check: it can be saved as a draft and takes more photos. */
export const isSupervisorCheck = ({ type }: MaterialStepForm) =>
  type === 'FirstTestQualific' || type === 'AcceptancePassFirstTest'
