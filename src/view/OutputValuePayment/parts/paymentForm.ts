import { signedInUser } from '@/app/permissions'
import {
  dayTextOrNull,
  type DocumentForm,
  groupFilesByCategoryId,
  currentUserAsApprover,
  formValuesOfDocument,
  projectOfDocument,
  createFormSettingReader,
  useApproverEditor,
  useContractTaxCategories,
  useApprovalDocumentForm,
  useTaxLineEditor,
} from '@/components/approval'
import { useReturnResult } from '@/components/chooser'
import { runWithWaitingLayer } from '@/native/waiting'
import { useQuery } from '@/router/query'
import { GetOutputPaymentModel } from '@/services/outputPayments'
import { readAttachmentCategories, APPROVAL_DOCUMENT_STATUS, WorkFlowGetCommonInfos } from '@/services/workflow'
import { attachedRecordsOfPayment } from './attached'
import { createPaymentBody } from './paymentBody'
import { createPaymentFormChoosers, findPaymentContract } from './paymentChoices'
import { usePaymentSettings } from './paymentSettings'
import {
  emptyPayment,
  PAYMENT_APPROVAL_NAME,
  paymentChecks,
  type PaymentWithAttachedRecords,
  type PaymentValues,
} from './paymentValues'

/** The form of a payment application: a new one, a draft, or one that was returned to the user. */
export function usePaymentForm() {
  const { OutputPaymentID: ID } = useQuery({ OutputPaymentID: 'text' })
  const settings = usePaymentSettings()
  const contractTaxes = useContractTaxCategories()
  const answer = useReturnResult()

  async function stored(): Promise<Partial<PaymentValues>> {
    const model = await GetOutputPaymentModel(ID)
    const { OutputPaymentModel } = model
    const record = {
      ...OutputPaymentModel,
      DeclareTime: dayTextOrNull(OutputPaymentModel.DeclareTime),
      attached: attachedRecordsOfPayment(model),
    }
    if (record.IncContractID) void contractTaxes.read(record.IncContractID)
    // Without declarations, only the contract tells whether the user can add some.
    const contract = record.attached.isPiling ? null : findPaymentContract(record).catch(() => null)
    const categories = await readAttachmentCategories(PAYMENT_APPROVAL_NAME)
    const approval = await WorkFlowGetCommonInfos(ID)
    record.attached.isPiling ||= Boolean((await contract)?.IsPiling)
    return {
      ...formValuesOfDocument(approval, record.Status ?? 0, categories),
      taxLines: model.TaxDetailList ?? [],
      record,
    }
  }

  const isDraft = (): boolean => form.values.requestedStatus === APPROVAL_DOCUMENT_STATUS.DRAFT
  const form: DocumentForm<PaymentWithAttachedRecords> = useApprovalDocumentForm<PaymentWithAttachedRecords>({
    record: { ...emptyPayment(), Declarant: signedInUser()?.UserName ?? '' },
    loadFailure: '获取数据异常',
    async loadRecord() {
      const reading = settings.read()
      const loaded = ID
        ? await stored()
        : {
            nodes: [currentUserAsApprover()],
            groups: groupFilesByCategoryId(
              await createFormSettingReader(ID)(readAttachmentCategories(PAYMENT_APPROVAL_NAME), []),
              [],
            ),
          }
      await reading
      return loaded
    },
    checks: paymentChecks(() => settings.hasTaxes.value),
    confirmSending: () => runWithWaitingLayer(choices.completeDeductions),
    send: async (values, post) =>
      post(ID ? 'OutputPaymentUpdate' : 'OutputPaymentCreate', await createPaymentBody(values)),
    done: () => answer(undefined),
    texts: {
      get sent() {
        return isDraft() ? '保存成功' : '提交成功'
      },
      get failed() {
        return isDraft() ? '保存失败' : '提交失败'
      },
      get offline() {
        return this.failed
      },
    },
  })
  const { values } = form
  const taxes = useTaxLineEditor(
    values,
    () => values.record.ApplyAmount,
    () => contractTaxes.categories.value,
  )

  async function renewTaxes(contract: string, isOther: boolean) {
    if (!settings.hasTaxes.value) return
    if (isOther) {
      taxes.removeAll()
      // Removes the categories of the old contract first, since loading the new ones may fail.
      contractTaxes.categories.value = []
    }
    await contractTaxes.read(contract)
  }

  const choices = createPaymentFormChoosers(values, settings, renewTaxes)

  return {
    id: ID,
    form,
    ...settings,
    taxes,
    choices,
    approvers: useApproverEditor(values, {
      projectAndFirm: () => ({
        ProjectID: projectOfDocument(values.record).ProID ?? '',
        OrgID: values.record.PartyBOrgID,
      }),
      events: { confirmer: '_o_a_s_w_n_p_', copied: '_o_a_c_c_p_' },
    }),
  }
}
