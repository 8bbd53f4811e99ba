import type { MaterialApplication, MaterialStepContent } from '../../../src/services/materialAcceptance/records'
import { action, createPagedResult, throwRefusal } from '../../action'
import { requireProject } from '../../company/access'
import { filterRows, isInIdList, omitFields } from '../../company/lists'
import { materialTypeWithSubtypes } from '../../dictionaries/materialTypes'
import {
  listMaterialAcceptorsWithWaitingTimes,
  passRatesByMaterialType,
  countDeliveryPunctuality,
  deliveryCountsByPlace,
  deliveryCountsByMaterialType,
} from '../../figures/materials'
import { reportAction, type ReportCall } from '../../figures/report'
import { deliveryChartActions, chartProjectFields, chartRegionFields, toReportCall } from '../../figures/views'
import { type MaterialAcceptance, materialAcceptances, isMaterialTurnOf } from '../../work/materialAcceptances'
import {
  applyForMaterial,
  setMaterialAcceptancePersons,
  updateMaterialApplication,
} from '../../work/materialApplications'
import {
  confirmMaterialArrival,
  supplyMaterialAgain,
  toggleLaboratoryTestRequirement,
  takeMaterialStep,
} from '../../work/materialSteps'

export const right = { Create: '800105' }

const modelOf = (record: MaterialAcceptance) => ({
  ...omitFields(record, 'ItemList', 'TrackList', 'Supply', 'edited'),
  UpdateName: record.edited?.UserName,
  UpdateTime: record.edited?.time,
})

export const Getpr_MaterialAcceptanceModel = action<string>(({ content, store }) => {
  const record = store.table(materialAcceptances).get(content) ?? throwRefusal('该材料验收不存在')
  return {
    MaterialAcceptanceModel: modelOf(record),
    ItemList: record.ItemList.map((line) => omitFields(line, 'request')),
    TrackList: record.TrackList,
  }
})

interface Filter extends Record<string, unknown> {
  AcceptanceName?: string | null
  MaterialTypeID?: string | null
  Status?: string | number | null
  SupplyCategoryType?: string | number | null
}

/** Converts numbers that pages send as text. Null for an empty value, which filters nothing. */
const numeric = (value: string | number | null | undefined) => (value ? Number(value) : null)

export const GetPageList = action<Filter>((call) => {
  const { AcceptanceName, MaterialTypeID, Status, SupplyCategoryType, ...equal } = call.content
  const classes = MaterialTypeID ? materialTypeWithSubtypes(call.store, MaterialTypeID) : null
  const named = call.store
    .table(materialAcceptances)
    .all()
    .filter(
      (record) => record.AcceptanceName.includes(AcceptanceName ?? '') && (classes?.has(record.MaterialTypeID) ?? true),
    )
  const wanted = { ...equal, Status: numeric(Status), SupplyCategoryType: numeric(SupplyCategoryType) }
  const page = createPagedResult(filterRows(named, wanted), call.page)
  return { ...page, Items: page.Items.map(modelOf) }
})

const TO_DO = 1
const DONE = 2

export const GetMaterialAcceptancePage = action<1 | 2 | 3>((call) => {
  const {
    account: { ID },
    organisation,
  } = call.asker
  const isWanted = (record: MaterialAcceptance) => {
    if (Number(call.content) === TO_DO) return isMaterialTurnOf(record, organisation.id)
    if (Number(call.content) === DONE)
      return record.TrackList.some(({ TrackingModel }) => TrackingModel.CreaterID === ID)
    return isInIdList(record.CcAccountStr, ID)
  }
  const found = filterRows(call.store.table(materialAcceptances).all().filter(isWanted), { OrderBy: 'CreateTime desc' })
  const page = createPagedResult(found, call.page)
  return { ...page, Items: page.Items.map(modelOf) }
})

export const Create = action<MaterialApplication>((call) => applyForMaterial(call, call.content))
export const Update = action<MaterialApplication>((call) => updateMaterialApplication(call, call.content))
export const UpdateInfo = action<Parameters<typeof setMaterialAcceptancePersons>[1]>((call) =>
  setMaterialAcceptancePersons(call, call.content),
)
export const ArrivalConfirm = action<Parameters<typeof confirmMaterialArrival>[1]>((call) =>
  confirmMaterialArrival(call, call.content),
)

type Check = MaterialStepContent & { IsPass: boolean; IsInspection?: unknown }

export const FirstTestQualific = action<Check>((call) =>
  takeMaterialStep(call, call.content.IsPass ? 'passFirst' : 'failFirst', call.content),
)
export const AcceptancePassFirstTest = action<Check>((call) =>
  takeMaterialStep(call, call.content.IsPass ? 'passFinally' : 'failFinally', call.content),
)

/** Returns the entry of `steps` with the number `choice`. Refuses the request if the number is unknown. */
const choiceByNumber = <Step>(steps: Record<number, Step>, choice: unknown): Step =>
  steps[Number(choice)] ?? throwRefusal('缺少验收结论')

export const AcceptancePass = action<MaterialStepContent & { IsAcceptance: unknown; IsInspection?: unknown }>((call) =>
  takeMaterialStep(
    call,
    choiceByNumber({ 1: 'accept', 2: 'failWithExit', 3: 'failWithDowngrade' } as const, call.content.IsAcceptance),
    call.content,
  ),
)
export const AcceptanceNotPass = action<MaterialStepContent & { IsExit: unknown }>((call) =>
  takeMaterialStep(
    call,
    choiceByNumber({ 1: 'agreeToExit', 2: 'downgrade' } as const, call.content.IsExit),
    call.content,
  ),
)
export const Inspection = action<MaterialStepContent & { IsInspection: unknown }>((call) =>
  takeMaterialStep(
    call,
    choiceByNumber({ 1: 'passTest', 2: 'repeatTest', 3: 'failTest' } as const, call.content.IsInspection),
    call.content,
  ),
)
export const Cancel = action<MaterialStepContent>((call) => takeMaterialStep(call, 'cancel', call.content))
export const ReInspection = action<MaterialStepContent>((call) => takeMaterialStep(call, 'sendBack', call.content))

export const UpdateInspection = action<string>((call) => toggleLaboratoryTestRequirement(call, call.content))
export const ReSupply = action<string>((call) => supplyMaterialAgain(call, call.content))

/** The pass rates of one project if the request names it, otherwise of a region or the whole group. */
export const GetMaterialAcceptanceMaterialTypeList = action<{ ProID?: string; RegionID?: string; OrderBy?: string }>(
  (call) => {
    const { ProID, OrderBy } = call.content
    const { content } = ProID ? { content: { ProjectID: requireProject(call, ProID).ProID } } : toReportCall(call)
    return passRatesByMaterialType({ ...call, content: { ...content, OrderBy } })
  },
)

export const GetMaterialAcceptanceRegionList = deliveryChartActions.places(chartRegionFields)
export const GetMaterialAcceptanceProjectList = deliveryChartActions.places(chartProjectFields)

const REPORT_RIGHT = '800707'

export const GetMaterialAcceptanceReportStatistics = reportAction(REPORT_RIGHT, (call) => {
  const { count, rate, overdue } = countDeliveryPunctuality(call)
  return { MaterialAcceptanceCount: count, OnTimeRate: rate, OverdueCount: overdue }
})
export const GetRegionMaterialAcceptanceStatistics = reportAction(REPORT_RIGHT, deliveryCountsByPlace)

/** `Type` 1: people of the supervisor. `Type` 2: people of the owner. */
export const GetAcceptorInfo = reportAction(REPORT_RIGHT, (call: ReportCall & { content: { Type?: number } | null }) =>
  listMaterialAcceptorsWithWaitingTimes(call, choiceByNumber({ 1: 0, 2: 1 } as const, call.content?.Type)),
)
export const GetMaterialTypeInfo = reportAction(REPORT_RIGHT, deliveryCountsByMaterialType)
