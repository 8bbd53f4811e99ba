import { NoFileKept } from '@/app/objectStorage/failure'
import {
  copiesByAccount, type DocumentValues, filesByPlace, pictureOf, projectOf, roundedBeforeTax, sentImages,
} from '@/components/approval'
import type { ContractChange, PilingDeclaration } from '@/services/contracts'
import type { DeductionRegister } from '@/services/deductions'
import type { DeductionBinding, OutputPayment, PaymentBody } from '@/services/outputPayments'
import type { WorkFlowModel } from '@/services/workflow'
import { NO_ID } from '@/utils/noId'
import { UserError } from '@/utils/userError'
import { isProgress, without } from './payments'

/** The records that an application names. */
export interface Attached {
  /** Whether the contract that was chosen here is one for piles; null while none was. */
  isPiling: boolean | null
  pilings: PilingDeclaration[]
  changes: ContractChange[]
  deductions: DeductionRegister[]
  /** As they were loaded. */
  storedDeductions: DeductionRegister[]
}

const REMOVED = { IsDeleted: 1 }

export function sentDeductions({ deductions, storedDeductions }: Attached): DeductionBinding[] {
  const known = new Map(storedDeductions.map((row) => [row.DeductionRegisterID, row.OutputPaymentID]))
  return [
    ...without(storedDeductions, deductions).map((row) => ({ ...row, ...REMOVED })),
    ...deductions.map(({ DeductionRegisterID, OutputPaymentID: own }) => {
      const OutputPaymentID = known.get(DeductionRegisterID) ?? own
      return { DeductionRegisterID, OutputPaymentID: OutputPaymentID === NO_ID ? null : OutputPaymentID, IsDeleted: 0 }
    }),
  ]
}

/** Any other failure is told as that of the whole. */
const photosLost = (error: unknown) => (error instanceof NoFileKept ? new UserError('图片上传失败', { cause: error }) : error)

async function flowOf(values: DocumentValues<OutputPayment>): Promise<WorkFlowModel> {
  const images = await sentImages(values.photos, values.stored.images, photosLost)
  return {
    WorkFlowNodeList: values.isEdit ? [] : [...values.nodes, ...values.removedNodes],
    RtAccountList: copiesByAccount(values),
    ImageList: images.map((image, Number) => (image.IsDeleted ? image : { ...image, Number, ID: image.ID ?? null, IsDeleted: 0 })),
    FileItemList: filesByPlace(values),
  }
}

/** Only of progress payments it is told what was built. */
const recordOf = (record: OutputPayment): OutputPayment =>
  (isProgress(record) ? record : { ...record, PreCumulativeOutputValue: undefined, NewCumulativeOutputValue: undefined })

/** An application as it goes to the server, once its new photos are there. */
export async function paymentBody(values: DocumentValues<OutputPayment>, attached: Attached): Promise<PaymentBody> {
  const WorkFlowModel = await flowOf(values)
  return {
    OutputPayment: { ...recordOf(values.record), ...projectOf(), Status: values.wanted, ...pictureOf(WorkFlowModel) },
    TaxDetailList: [...values.taxLines.map((line) => ({
      ...line, AssessAmountTax: Number(line.AssessAmountTax) || 0, AssessAmount: roundedBeforeTax(line),
    })), ...values.removedLines],
    OutputContactList: attached.changes.map(({ EngineeringContactID }) => ({ EngineeringContactID })),
    OutputPilingApplyList: attached.isPiling === false ? [] : attached.pilings.map(({ PilingApplyID }) => ({ PilingApplyID })),
    WorkFlowModel,
    DeductionRegisterList: sentDeductions(attached),
  }
}
