import { ref } from 'vue'
import { useRoute } from 'vue-router'
import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import { reloadIfRefused } from '@/components/failure'
import {
  type FormOptions,
  createRequiredNestedFieldCheck,
  newSaveLocalTime,
  useForm,
  refusalReasonOrText,
} from '@/components/form'
import { useOpenerReload } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { ContractorService } from '@/services/checkProblems'
import {
  createMaterialAcceptance,
  getMaterialAcceptanceDetail,
  type MaterialAcceptanceItem,
  type MaterialAcceptanceModel,
  updateMaterialAcceptance,
} from '@/services/materialAcceptance'
import { lastEditorAndTime } from '@/services/edits'
import { currentProject } from '@/services/projects'
import { dayText, todayText } from '@/utils'
import { materialLineMergeKey, materialLinesToSend } from './applicationLines'

const nothing = {
  AcceptanceName: null,
  MaterialTypeID: null,
  MaterialTypeName: null,
  UsePart: null,
  ContractorsID: null,
  ContractorsName: null,
  RecipientID: null,
  RecipientName: null,
  RecipientOrgID: null,
  SupervisorID: null,
  SupervisorName: null,
  SupervisorOrgID: null,
  ConstructionID: null,
  ConstructionName: null,
  ConstructionOrgID: null,
  ProjectID: null,
  ProName: null,
  PlanDate: null,
  CcAccountStr: '',
  CcAccountNameStr: null,
}

/** The fields in `Partial` exist only in stored applications. */
export type MaterialApplicationFields = Record<keyof typeof nothing, string | null> &
  Pick<MaterialAcceptanceModel, 'IsAcceptance' | 'SupplyCategoryType'> &
  Partial<
    Pick<MaterialAcceptanceModel, 'MaterialAcceptanceID' | 'Status' | 'DeliveryNoteID' | 'UpdateName' | 'UpdateTime'>
  >

export interface MaterialApplicationValues {
  saveLocalTime: string
  application: MaterialApplicationFields
  lines: MaterialAcceptanceItem[]
}

function newApplication(): MaterialApplicationFields {
  const user = signedInUser()
  const project = currentProject()
  return {
    ...nothing,
    IsAcceptance: true,
    SupplyCategoryType: 2,
    PlanDate: todayText(),
    ProjectID: project?.ProID ?? null,
    ProName: project?.ProName ?? null,
    RecipientID: user?.ID ?? null,
    RecipientName: user?.UserName ?? null,
    RecipientOrgID: user?.OrgModel.id ?? null,
  }
}

/** Enters the user's own firm as the receiving firm, if the phone knows it as a contractor of the project. */
async function withOwnFirm(application: MaterialApplicationFields) {
  const firms = await ContractorService.storedContractors(application.ProjectID ?? '').catch(() => [])
  const own = firms.find(({ OrgID }) => OrgID === application.RecipientOrgID)
  return {
    application: own
      ? { ...application, ContractorsID: own.ContractorsID, ContractorsName: own.ContractorsName }
      : application,
  }
}

async function storedApplication(id: string) {
  if (!id) throw new Error('no id')
  const { MaterialAcceptanceModel: model, ItemList } = await getMaterialAcceptanceDetail(id)
  const PlanDate = dayText(model.PlanDate)
  return {
    application: { ...nothing, ...model, PlanDate, CcAccountStr: model.CcAccountStr ?? '' },
    lines: ItemList ?? [],
  }
}

const checks: FormOptions<MaterialApplicationValues>['checks'] = [
  createRequiredNestedFieldCheck('application', 'MaterialTypeID', '请选择材料分类'),
  createRequiredNestedFieldCheck('application', 'ContractorsID', '请选择接收单位'),
  createRequiredNestedFieldCheck('application', 'RecipientID', '请选择接收人'),
  createRequiredNestedFieldCheck('application', 'SupervisorID', '请选择监理'),
  [({ application }) => !application.IsAcceptance || application.ConstructionID, '请选择单位验收人', 'ConstructionID'],
  createRequiredNestedFieldCheck('application', 'PlanDate', '请先选择计划进场日期'),
]

/** In ms. After this time the next page covers this one, which then closes unseen. */
const COVERING_TIME = 500

/** The form for a new application for a delivery, or for changes to a stored one. */
export function useMaterialApplicationForm() {
  const isEdit = useRoute().name === 'materialAcceptanceEdit'
  const { id, call, parent } = useQuery({ id: 'text', call: 'text', parent: 'text' })
  const { done, onTooLate } = useOpenerReload()
  const values = { saveLocalTime: newSaveLocalTime(), application: newApplication(), lines: [] }
  /** True if the user wants to confirm the arrival next: once the application is saved, its detail page opens. */
  const isArriving = ref(false)
  let newId = ''

  function goOn() {
    NativeUtil.openPage('materialAcceptanceDetail', { call, parent, id: newId, backRefresh: -1 })
    setTimeout(() => shell.views.current().close('none'), COVERING_TIME)
  }

  /** Ids of the lines that the record had when the form was opened. */
  const savedIds = new Set<unknown>()
  async function open() {
    const stored = await storedApplication(id)
    for (const { MaterialAcceptanceItemID } of stored.lines) savedIds.add(MaterialAcceptanceItemID)
    return stored
  }

  const form = useForm<MaterialApplicationValues>({
    values,
    checks,
    loadRecord: () => (isEdit ? open() : withOwnFirm(values.application)),
    ...(isEdit && {
      loadFailure: id ? refusalReasonOrText('获取失败') : '参数非法',
      newest: {
        read: () => storedApplication(id),
        idOf: (line) => materialLineMergeKey(line, savedIds),
        lastEditor: ({ application }) => lastEditorAndTime(application ?? {}),
      },
    }),
    async send({ saveLocalTime, application, lines }, _tell, before) {
      const content = {
        MaterialAcceptance: application as Partial<MaterialAcceptanceModel>,
        MaterialAcceptanceItemList: materialLinesToSend(lines, before.lines),
      }
      if (isEdit) await updateMaterialAcceptance(content, { saveLocalTime }).catch(reloadIfRefused(onTooLate))
      else newId = await createMaterialAcceptance(content, { saveLocalTime })
    },
    texts: { waiting: '正在提交，请稍后...', failed: refusalReasonOrText('提交失败') },
    done: () => (isArriving.value && newId ? goOn() : done()),
  })

  async function arrive() {
    if (form.busy) return
    isArriving.value = true
    await form.submit()
    isArriving.value = false
  }

  return { form, isEdit, isArriving, arrive }
}
