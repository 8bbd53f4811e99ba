import { computed, watch } from 'vue'
import { UploadRefusal, NoFileInResponse, UploadFailure } from '@/app/objectStorage/failure'
import {
  isSettingOn,
  projectOfDocument,
  roundedAmountBeforeTax,
  useContractTaxCategories,
  useTaxLineEditor,
} from '@/components/approval'
import { choose } from '@/components/choose'
import { returnResultTo } from '@/components/chooser'
import { choosePerson } from '@/components/choosePeople'
import { useCostEntryChooser } from '@/components/costEntries'
import { failureText, textUnlessRefused } from '@/components/failure'
import { type FormCheck, newSaveLocalTime, useForm } from '@/components/form'
import { useLoader } from '@/components/list'
import { UPLOADING_TEXT, uploadPhotos } from '@/components/photoUpload'
import { NativeUtil } from '@/native'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import type { IncContract } from '@/services/contracts'
import { INVOICE_BUSINESS_TYPES, type Invoice, type InvoiceLine } from '@/services/invoices'
import { GetParameter, APPROVAL_SETTING_IDS, type TaxLine } from '@/services/workflow'
import { sendRecordExclusively } from '@/sync/queue'
import { isExactSum, productOfDecimals, sumOfDecimals } from '@/utils/decimals'
import { recogniseInvoicePhoto } from './recognition'

const emptyInvoice: Invoice = {
  ProID: null,
  ProName: null,
  ProOrgID: null,
  ImgUrl: null,
  IncContractID: null,
  ContractName: null,
  InvoiceNumber: null,
  InvoiceCode: null,
  InvoiceDate: null,
  InvoiceAmount: null,
  IssuingOffice: null,
  BusinessType: null,
  BillTypeID: null,
  BillTypeName: null,
  PaymentTypeID: null,
  PaymentTypeName: null,
  Remark: null,
  TaxAmount: null,
  CostReceiverID: null,
  CostReceiver: null,
}

const emptyValues = {
  saveLocalTime: '',
  record: emptyInvoice,
  photos: [] as GridPhoto[],
  taxLines: [] as TaxLine[],
  removedLines: [] as TaxLine[],
  lines: [] as InvoiceLine[],
}
type Values = typeof emptyValues

const needs = (field: keyof Invoice, message: string): FormCheck<Values> => [
  ({ record }) => record[field],
  message,
  field,
]

/** The user gets the message of the first check that fails. */
const invoiceChecks = (hasTaxes: () => boolean): FormCheck<Values>[] => [
  [({ photos }) => photos.length, '请上传发票照片', 'photos'],
  needs('IncContractID', '请选择合同'),
  needs('InvoiceNumber', '请输入发票编号'),
  needs('InvoiceCode', '请输入发票代码'),
  needs('InvoiceDate', '请选择开票日期'),
  needs('InvoiceAmount', '请输入开票金额'),
  needs('IssuingOffice', '请输入开票单位'),
  needs('BusinessType', '请选择业务类型'),
  needs('BillTypeID', '请选择票据类型'),
  needs('PaymentTypeID', '请选择款项类型'),
  needs('CostReceiverID', '请选择业务对接人'),
  [({ taxLines }) => !hasTaxes() || taxLines.length, '请添加税目明细', 'taxLines'],
  [
    ({ record, taxLines }) =>
      !hasTaxes() ||
      isExactSum(
        record.InvoiceAmount,
        taxLines.map(({ AssessAmountTax }) => AssessAmountTax),
      ),
    '税目明细总金额与申请金额不一致',
  ],
]

/** The sum of the lines' taxes. A line without an amount or a category counts as 0. */
export const sumOfLineTaxes = (lines: readonly TaxLine[]): number =>
  sumOfDecimals(lines.map(({ AssessAmountTax, TaxRate }) => productOfDecimals(AssessAmountTax, TaxRate) ?? 0)) ?? 0

function failureOf(error: unknown): string | undefined {
  if (error instanceof UploadRefusal) return '远端状态异常，无法完成图片上传'
  if (error instanceof NoFileInResponse) return '图片上传失败'
  if (error instanceof UploadFailure) return '当前网络状态较差，上传失败，请稍后再提交'
  return failureText(textUnlessRefused('提交失败'), error)
}

/** Whether the user must divide the amount among tax categories, as the server's settings say. */
function useTaxSwitch() {
  const setting = useLoader({
    load: async () => isSettingOn(await GetParameter({ ParameterID: APPROVAL_SETTING_IDS.TAX_LINES })),
    failure: '获取税目明细的权限失败',
  })
  return computed(() => setting.data === true)
}

async function send({ saveLocalTime, record, photos, taxLines, lines }: Values, tell: (text: string) => void) {
  tell(UPLOADING_TEXT)
  const [file] = await uploadPhotos(photos, tell)
  await sendRecordExclusively({ saveLocalTime }, (post) =>
    post('InvoiceRegisterCreate', {
      InvoiceRegisterModel: { ...record, ...projectOfDocument(), ImgUrl: file!.Address },
      TaxDetailList: taxLines.map((line) => ({ ...line, AssessAmount: roundedAmountBeforeTax(line) })),
      InvoiceDetailList: lines,
    }),
  )
}

/**
 * Keeps the invoice's tax equal to the sum of the taxes in `taxLines`. A tax typed by the user stays until he empties
 * the field.
 */
export function useInvoiceTaxAmount({ record, taxLines }: { record: Pick<Invoice, 'TaxAmount'>; taxLines: TaxLine[] }) {
  let isTyped = false
  watch(
    () => taxLines.map(({ AssessAmountTax, TaxRate }) => `${AssessAmountTax} ${TaxRate}`).join(),
    () => {
      if (!isTyped) record.TaxAmount = sumOfLineTaxes(taxLines)
    },
    { flush: 'sync' },
  )
  return computed({
    get: () => String(record.TaxAmount ?? ''),
    set(text) {
      isTyped = text !== ''
      record.TaxAmount = text || null
    },
  })
}

/**
 * The form in which the user registers an invoice. Some of the fields are filled from its photo, if the server
 * recognises them.
 */
export function useInvoiceForm() {
  const { call, parent } = useQuery({ call: 'text', parent: 'text' })
  const [chooseBill, choosePayment] = [useCostEntryChooser('票据类型'), useCostEntryChooser('款项类型')]
  const hasTaxes = useTaxSwitch()
  const contractTaxes = useContractTaxCategories()
  const form = useForm<Values>({
    values: { ...emptyValues, saveLocalTime: newSaveLocalTime() },
    checks: invoiceChecks(() => hasTaxes.value),
    send,
    done: () => returnResultTo(parent, call),
    texts: { offline: '无可用网络', failed: failureOf },
  })
  const { values } = form
  const taxes = useTaxLineEditor(
    values,
    () => values.record.InvoiceAmount,
    () => contractTaxes.categories.value,
  )

  async function read() {
    const [photo] = values.photos
    const before = { ...values.record }
    const recognised = photo && (await recogniseInvoicePhoto(photo))
    // The user may have removed or replaced the photo meanwhile.
    if (!recognised || values.photos[0]?.target !== photo.target) return
    // Fields that the user has changed meanwhile keep his input, which is more reliable than the recognised text.
    const isUntouched = (field: string) => values.record[field as keyof Invoice] === before[field as keyof Invoice]
    Object.assign(values.record, Object.fromEntries(Object.entries(recognised).filter(([field]) => isUntouched(field))))
  }

  return {
    form,
    hasTaxes,
    taxes,
    taxAmount: useInvoiceTaxAmount(values),
    read,
    choices: {
      async chooseContract() {
        const contract = await choose<IncContract>('selectContractList', {}, '_i_a_s_c_')
        if (!contract) return
        const { IncContractID, ContractName, PartyBName: IssuingOffice } = contract
        if (IncContractID !== values.record.IncContractID) {
          taxes.removeAll()
          Object.assign(values.record, { IncContractID, ContractName, IssuingOffice })
        }
        await contractTaxes.read(IncContractID)
      },
      async chooseBusinessType() {
        const type = await NativeUI.showList(INVOICE_BUSINESS_TYPES, 'text')
        if (type) values.record.BusinessType = type.value
      },
      async chooseBillType() {
        const type = await chooseBill()
        if (type)
          Object.assign(values.record, { BillTypeID: type.ParameterExtValue, BillTypeName: type.ParameterExtName })
      },
      async choosePaymentType() {
        const type = await choosePayment()
        if (type)
          Object.assign(values.record, {
            PaymentTypeID: type.ParameterExtValue,
            PaymentTypeName: type.ParameterExtName,
          })
      },
      async chooseReceiver() {
        const person = await choosePerson({
          title: '业务对接人',
          online: true,
          checkerValue: [],
          showPhoneNumber: true,
          businessDocking: true,
          event: '_i_a_s_b_d_p_',
        })
        if (person) Object.assign(values.record, { CostReceiverID: person.id, CostReceiver: person.username })
      },
      async editLines() {
        NativeUtil.session('ItemList', values.lines)
        values.lines = (await choose<InvoiceLine[]>('invoiceDetails', {}, '_s_i_d_')) ?? values.lines
      },
    },
  }
}
