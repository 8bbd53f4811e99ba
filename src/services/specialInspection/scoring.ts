/*
 * Declares the typed server requests for scoring a special inspection: reading the results of a
 * batch, registering those of single items, and submitting or reopening classes and whole batches.
 * Each action names the type of its answer first and then that of its request, whose content sits
 * in `PostContent`. The shapes of the contents differ between the actions, so the type arguments
 * are what keeps callers from mixing them up.
 */
import type { RequestFields } from '@/app/request'
import { wholeRequestAction } from '@/app/request/actions'
import type {
  InspectionBatchOverview,
  ClassResults,
  InspectionClassState,
  ClassSubmission,
  InspectionBatchModel,
  ItemRegistration,
  MeasureRegistration,
  MeasureResult,
} from './records'

interface With<Content> extends RequestFields {
  PostContent: Content
}

interface OfBatch {
  InspectionBatchID: string
}

/** Counts the problems that were found on each check item of a batch. */
export const CheckProblemGetCheckItemGroup = wholeRequestAction<
  { CheckItemID: string; Count: number }[] | null,
  With<{ CheckBatchID: string; IsDeleted: false }>
>('GetCheckItemGroup')

/** Requests the states of a batch's classes, or with `InspectionTemplateChildID` the results of this class. */
export const InspectionBatchGetInspectionBatchChildInfo = wholeRequestAction<
  ClassResults | null,
  With<OfBatch & { InspectionTemplateChildID?: string }>
>('InspectionBatchGetInspectionBatchChildInfo')

/**
 * The answer to a registered measurement. Both the answer and the model in it can be null, so
 * callers have to check twice before they read the result.
 */
export interface AnsweredMeasurement {
  InspectionBatchMeasureDetailModel: MeasureResult | null
}

/**
 * The answer is typed as unknown, so unlike with a measurement, callers can't read a stored result
 * from it without checking its shape.
 */
export const InspectionBatchRegistrationScore = wholeRequestAction<unknown, With<ItemRegistration>>(
  'InspectionBatchRegistrationScore',
)
/**
 * Sends the measurement and its numbered photos in one request.
 */
export const InspectionBatchRegistrationMeasureScore = wholeRequestAction<
  AnsweredMeasurement | null,
  With<MeasureRegistration>
>('InspectionBatchRegistrationMeasureScore')

/** Submits a class of a batch. */
export const InspectionBatchComplete = wholeRequestAction<InspectionClassState, With<ClassSubmission>>(
  'InspectionBatchComplete',
)
/** Opens a submitted class again. */
export const InspectionBatchCancel = wholeRequestAction<
  InspectionClassState,
  With<OfBatch & { InspectionBatchChildID: string }>
>('InspectionBatchCancel')

/**
 * Wraps the batch in a property. Reopening a batch with `InspectionBatchInspectionBatchCancel`
 * answers with the bare model instead, so the two can't be read the same way.
 */
interface AnsweredBatch {
  InspectionBatchModel: InspectionBatchModel
}

export const InspectionBatchSupplementaryUpdate = wholeRequestAction<AnsweredBatch, With<InspectionBatchOverview>>(
  'InspectionBatchSupplementaryUpdate',
)
/** Finishes a batch. */
export const InspectionBatchInspectionBatchComplete = wholeRequestAction<AnsweredBatch, With<InspectionBatchOverview>>(
  'InspectionBatchInspectionBatchComplete',
)
/** Opens a finished batch again. */
export const InspectionBatchInspectionBatchCancel = wholeRequestAction<InspectionBatchModel, With<OfBatch>>(
  'InspectionBatchInspectionBatchCancel',
)

/**
 * The content here is a plain string, not an object with an `InspectionBatchID`.
 */
export const InspectionBatchGetSingle = wholeRequestAction<AnsweredBatch, With<string>>('InspectionBatchGetSingle')
export const CloseInspectionBatch = wholeRequestAction<unknown, With<string>>('CloseInspectionBatch')
