import { NoFileInResponse } from '@/app/objectStorage/failure'
import {
  approversToSend,
  copyRecipientsWithStoredIds,
  attachmentsNumberedFromZero,
  coverPictureField,
  projectOfDocument,
  roundedAmountBeforeTax,
  uploadNewImages,
} from '@/components/approval'
import type { OutputPayment, PaymentBody } from '@/services/outputPayments'
import type { WorkFlowModel } from '@/services/workflow'
import { UserError } from '@/utils/userError'
import { deductionsToSend } from './deductions'
import { isProgressPayment, type PaymentValues } from './paymentValues'

/** If the server has stored no file for a photo, replaces the error by one with a message about the photo. */
const photosLost = (error: unknown) =>
  error instanceof NoFileInResponse ? new UserError('图片上传失败', { cause: error }) : error

async function flowOf(values: PaymentValues): Promise<WorkFlowModel> {
  const images = await uploadNewImages(values.photos, values.stored.images, photosLost)
  return {
    WorkFlowNodeList: approversToSend(values, false),
    RtAccountList: copyRecipientsWithStoredIds(values),
    ImageList: images.map((image, Number) =>
      image.IsDeleted ? image : { ...image, Number, ID: image.ID ?? null, IsDeleted: 0 },
    ),
    FileItemList: attachmentsNumberedFromZero(values),
  }
}

/** Leaves out the contract's earlier and new output value, unless the application is for a progress payment. */
const recordOf = (record: OutputPayment): OutputPayment =>
  isProgressPayment(record)
    ? record
    : { ...record, PreCumulativeOutputValue: undefined, NewCumulativeOutputValue: undefined }

/** Uploads the new photos, and returns the payment application as the server expects it. */
export async function createPaymentBody(values: PaymentValues): Promise<PaymentBody> {
  const { attached, ...record } = values.record
  const WorkFlowModel = await flowOf(values)
  return {
    OutputPayment: {
      ...recordOf(record),
      ...projectOfDocument(record),
      Status: values.requestedStatus,
      ...coverPictureField(WorkFlowModel),
    },
    TaxDetailList: [
      ...values.taxLines.map((line) => ({
        ...line,
        AssessAmountTax: Number(line.AssessAmountTax) || 0,
        AssessAmount: roundedAmountBeforeTax(line),
      })),
      ...values.removedLines,
    ],
    OutputContactList: attached.changes.map(({ EngineeringContactID }) => ({ EngineeringContactID })),
    OutputPilingApplyList: (attached.isPiling ? attached.pilings : []).map(({ PilingApplyID }) => ({
      PilingApplyID,
    })),
    WorkFlowModel,
    DeductionRegisterList: deductionsToSend(attached),
  }
}
