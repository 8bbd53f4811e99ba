import { signedInUser } from '@/app/permissions'
import {
  dayOf,
  type DocumentForm,
  groupFiles,
  initiator,
  loadedDocument,
  projectOf,
  settingFor,
  useApprovers,
  useContractTaxes,
  useDocumentForm,
  useTaxLines,
} from '@/components/approval'
import { useAnswer } from '@/components/chooser'
import { runWithWaitingLayer } from '@/native/waiting'
import { useQuery } from '@/router/query'
import { GetOutputPaymentModel } from '@/services/outputPayments'
import { readAttachmentCategories, DOCUMENT_STATUS, WorkFlowGetCommonInfos } from '@/services/workflow'
import { attachedTo } from './attached'
import { paymentBody } from './paymentBody'
import { paymentChoices } from './paymentChoices'
import { usePaymentSettings } from './paymentSettings'
import { emptyPayment, ITEM_NAME, paymentChecks, type PaymentDraft, type PaymentValues } from './paymentValues'

/** The form of a payment application: a new one, a draft, or one that was returned to the user. */
export function usePaymentForm() {
  const { OutputPaymentID: ID } = useQuery({ OutputPaymentID: 'text' })
  const settings = usePaymentSettings()
  const contractTaxes = useContractTaxes()
  const answer = useAnswer()

  async function stored(): Promise<Partial<PaymentValues>> {
    const model = await GetOutputPaymentModel(ID)
    const { OutputPaymentModel } = model
    const record = {
      ...OutputPaymentModel,
      DeclareTime: dayOf(OutputPaymentModel.DeclareTime),
      attached: attachedTo(model),
    }
    if (record.IncContractID) void contractTaxes.read(record.IncContractID)
    const categories = await readAttachmentCategories(ITEM_NAME)
    return {
      ...loadedDocument(await WorkFlowGetCommonInfos(ID), record.Status ?? 0, categories),
      taxLines: model.TaxDetailList ?? [],
      record,
    }
  }

  const isDraft = (): boolean => form.values.wanted === DOCUMENT_STATUS.DRAFT
  const form: DocumentForm<PaymentDraft> = useDocumentForm<PaymentDraft>({
    record: { ...emptyPayment(), Declarant: signedInUser()?.UserName ?? '' },
    startFailure: '获取数据异常',
    async start() {
      const reading = settings.read()
      const loaded = ID
        ? await stored()
        : {
            nodes: [initiator()],
            groups: groupFiles(await settingFor(ID)(readAttachmentCategories(ITEM_NAME), []), []),
          }
      await reading
      return loaded
    },
    checks: paymentChecks(() => settings.hasTaxes.value),
    async agree() {
      await runWithWaitingLayer(choices.settled)
      return true
    },
    send: async (values, post) => post(ID ? 'OutputPaymentUpdate' : 'OutputPaymentCreate', await paymentBody(values)),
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
  const taxes = useTaxLines(
    values,
    () => values.record.ApplyAmount,
    () => contractTaxes.categories.value,
  )

  async function renewTaxes(contract: string, isOther: boolean) {
    if (!settings.hasTaxes.value) return
    if (isOther) taxes.removeAll()
    // Removes the categories of the old contract first, since loading the new ones may fail.
    contractTaxes.categories.value = []
    await contractTaxes.read(contract)
  }

  const choices = paymentChoices(values, settings, renewTaxes)

  return {
    id: ID,
    form,
    ...settings,
    taxes,
    choices,
    approvers: useApprovers(values, {
      unit: () => ({ ProjectID: projectOf(values.record).ProID ?? '', OrgID: values.record.PartyBOrgID }),
      events: { confirmer: '_o_a_s_w_n_p_', copied: '_o_a_c_c_p_' },
    }),
  }
}
