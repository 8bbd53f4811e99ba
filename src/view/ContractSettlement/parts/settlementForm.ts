import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import {
  copyRecipientFields,
  type DocumentValues,
  groupFilesByCategoryId,
  currentUserAsApprover,
  isSettingOn,
  formValuesOfDocument,
  approverCheck,
  createFilledFieldCheck,
  createRequiredAttachmentsCheck,
  createMatchingTaxTotalCheck,
  coverPictureField,
  projectOfDocument,
  taxLinesToSend,
  createFormSettingReader,
  useApproverEditor,
  useContractTaxCategories,
  useApprovalDocumentForm,
  useTaxLineEditor,
  createWorkFlowModel,
} from '@/components/approval'
import { choose } from '@/components/choose'
import type { FormCheck } from '@/components/form'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { type ContractSettlement, GetContractSettlement, readSettlementTypes } from '@/services/contractSettlements'
import type { IncContract } from '@/services/contracts'
import type { ParameterSettingExt } from '@/services/dictionaries'
import {
  readAttachmentCategories,
  GetListByOrgType,
  GetParameter,
  readApprovalFormExplanationsOrNone,
  APPROVAL_SETTING_IDS,
  type TaxCategory,
  WorkFlowGetCommonInfos,
} from '@/services/workflow'
import { todayText } from '@/utils'

type Values = DocumentValues<ContractSettlement>

export const SETTLEMENT_APPROVAL_NAME = '结算申请审批'

const emptySettlement = (): ContractSettlement => ({
  IncContractID: null,
  ContractName: null,
  PartyBOrgID: null,
  PartyBName: null,
  SettlementTypeID: null,
  SettlementTypeName: null,
  DeclaredAmount: null,
  ProgressAmount: null,
  DeclareTime: todayText(),
  SettlementScope: null,
  DeclareExplain: null,
  workFlowAccountNameIds: '',
  workFlowAccountNameStr: '',
  ImgUrl: null,
  ProID: null,
  ProName: null,
  ProOrgID: null,
})

const needs = createFilledFieldCheck<ContractSettlement>

/** The user gets the message of the first check that fails. */
const checksOf = (hasTaxes: () => boolean): FormCheck<Values>[] => [
  needs('IncContractID', '请输入对应合同'),
  needs('SettlementTypeID', '请输入阶段分类'),
  needs('DeclaredAmount', '请输入预估金额'),
  needs('ProgressAmount', '请输入累计应付进度款'),
  needs('SettlementScope', '请输入结算范围'),
  approverCheck,
  createRequiredAttachmentsCheck(),
  createMatchingTaxTotalCheck(hasTaxes, ({ DeclaredAmount }) => DeclaredAmount, '税目明细总金额与预估金额不一致'),
]

async function stored(
  ID: string,
  attachable: readonly ParameterSettingExt[],
): Promise<Partial<Values> & Pick<Values, 'record'>> {
  const { ContractSettlementModel: record, TaxDetailList: taxLines } = await GetContractSettlement(ID)
  const infos = await WorkFlowGetCommonInfos(ID)
  return { ...formValuesOfDocument(infos, record.Status ?? 0, attachable), taxLines: taxLines ?? [], record }
}

async function categoriesOf({ ProID, IncContractID, ContractName }: ContractSettlement): Promise<TaxCategory[]> {
  const contracts = await GetListByOrgType({ ProjectID: ProID ?? '', ContractName: ContractName ?? '' })
  return contracts.find((contract) => contract.IncContractID === IncContractID)?.TaxDetailList ?? []
}

/** The form for the settlement of a contract: a new one, or one that the user changes. */
export function useSettlementForm() {
  const { ID } = useQuery({ ID: 'text' })
  const types = ref<ParameterSettingExt[]>([])
  const hasTaxes = ref(false)
  const rules = ref<string[]>([])
  const contractTaxes = useContractTaxCategories()

  const form = useApprovalDocumentForm<ContractSettlement>({
    record: emptySettlement(),
    async loadRecord() {
      const setting = createFormSettingReader(ID)
      types.value = await setting(readSettlementTypes(), [])
      const attachable = await setting(readAttachmentCategories(SETTLEMENT_APPROVAL_NAME), [])
      hasTaxes.value = await setting(
        GetParameter({ ParameterID: APPROVAL_SETTING_IDS.TAX_LINES }).then(isSettingOn),
        false,
      )
      rules.value = await setting(readApprovalFormExplanationsOrNone(), [])
      if (!ID) return { nodes: [currentUserAsApprover()], groups: groupFilesByCategoryId(attachable, []) }
      const document = await stored(ID, attachable)
      contractTaxes.categories.value = await categoriesOf(document.record)
      return document
    },
    checks: checksOf(() => hasTaxes.value),
    async send(values, post) {
      const WorkFlowModel = await createWorkFlowModel(values, { hasFileNames: false })
      await post(ID ? 'UpdateContractSettlement' : 'CreateContractSettlement', {
        ContractSettlementModel: {
          ...values.record,
          ...projectOfDocument(values.record),
          Status: values.requestedStatus,
          ...copyRecipientFields(values),
          ...coverPictureField(WorkFlowModel),
        },
        TaxDetailList: taxLinesToSend(values),
        WorkFlowModel,
      })
    },
    done() {
      NativeUtil.triggerIn('contractSettlementIndex', EventUtil.ENUMS.REFRESH_LIST)
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    },
    texts: { sent: ID ? '更新成功' : '上传成功', failed: () => undefined, offline: '网络错误' },
  })
  const { values } = form
  const taxes = useTaxLineEditor(
    values,
    () => values.record.DeclaredAmount,
    () => contractTaxes.categories.value,
  )

  return {
    id: ID,
    form,
    hasTaxes,
    rules,
    taxes,
    approvers: useApproverEditor(values, {
      projectAndFirm: () => ({
        ProjectID: projectOfDocument(values.record).ProID ?? '',
        OrgID: values.record.PartyBOrgID,
      }),
    }),
    async chooseContract() {
      const contract = await choose<IncContract>('selectContractList', { ProjectID: values.record.ProID ?? '' }, 's_c')
      if (!contract) return
      if (!contract.IncContractID) return shell.toast('参数非法')
      const { IncContractID, ContractName, PartyBID: PartyBOrgID, PartyBName } = contract
      // The tax lines belong to the categories of the old contract.
      if (IncContractID !== values.record.IncContractID) taxes.removeAll()
      Object.assign(values.record, { IncContractID, ContractName, PartyBOrgID, PartyBName })
      await contractTaxes.read(IncContractID)
    },
    async chooseType() {
      if (!types.value.length) return shell.toast('暂无数据')
      const type = await NativeUI.showList(types.value, 'ParameterExtName')
      if (!type) return
      Object.assign(values.record, {
        SettlementTypeID: type.ParameterExtValue,
        SettlementTypeName: type.ParameterExtName,
      })
    },
  }
}
