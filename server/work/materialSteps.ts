/*
 * Carries out the steps of a material acceptance after the application: arrival, decisions,
 * laboratory test and a new delivery. `takeMaterialStep` is the common path. It checks that the
 * step is open, looks up its effects in `materialStepEffects`, adds a log entry, stores the record
 * and then notifies people. The other functions either add their own changes to that path or, for
 * switching the test and supplying again, store the record themselves. `testFor` derives the state
 * of the laboratory test whenever a step or a switch is stored.
 */
import { randomUUID } from 'node:crypto'
import type {
  MaterialAcceptanceItem,
  MaterialImage,
  MaterialStepContent,
  MaterialTrack,
} from '../../src/services/materialAcceptance/records'
import {
  hasMaterialArrived,
  MATERIAL_STATUS,
  LABORATORY_TEST_STATUS,
} from '../../src/services/materialAcceptance/rules'
import { timeWithDashes, throwRefusal, type SignedCall } from '../action'
import { performOnce } from '../company/receipts'
import {
  createInitialMaterialFields,
  materialStepEffects,
  isMaterialAcceptanceClosed,
  isRealId,
  isLaboratoryTestRunning,
  describeLastMaterialStep,
  type MaterialAcceptance,
  materialAcceptances,
  MATERIAL_MESSAGE,
  createMaterialAcceptanceName,
  parseQuantity,
  requireMaterialAcceptanceForStep,
  type TrackedMaterialStep,
  notifyMaterialPeople,
} from './materialAcceptances'

const { ACCEPTED, DOWNGRADED, LEFT } = MATERIAL_STATUS
const { FIRST } = LABORATORY_TEST_STATUS

/**
 * The name and explanation of a photo type are kept only together with its ID.
 */
const imageOf = ({ FileUrl, PhotoTypeID, PhotoTypeName, PhotoTypeExplain }: MaterialImage): MaterialImage => ({
  FileUrl,
  ...(PhotoTypeID && { PhotoTypeID, PhotoTypeName, PhotoTypeExplain }),
})

/**
 * Author, organisation and time come from the call, so the request supplies only the text and the
 * images.
 */
function trackOf({ asker }: SignedCall, wish: MaterialStepContent, MaterialAcceptanceType: number): MaterialTrack {
  const { MaterialAcceptanceID, Content } = wish.MaterialAcceptanceTracking
  return {
    TrackingModel: {
      MaterialAcceptanceID,
      CreaterID: asker.account.ID,
      CreaterName: asker.account.UserName,
      CreateTime: timeWithDashes(),
      CompanyLevelOrgName: asker.organisation.name,
      MaterialAcceptanceType,
      Content: Content ?? '',
    },
    ImageList: (wish.MaterialImagesList ?? []).map(imageOf),
  }
}

/**
 * The status of the laboratory test. The first test begins once it is required and the batch has arrived, and ends if it
 * is no longer required.
 */
function testFor({ IsInspection, InspectionStatus, TrackList }: MaterialAcceptance): number | null {
  // A second test or a final result stays as it is. Only an empty status or a first test is
  // derived anew from the requirement and the log.
  if (InspectionStatus && InspectionStatus !== FIRST) return InspectionStatus
  return IsInspection && hasMaterialArrived(TrackList) ? FIRST : null
}

/**
 * Entering one of these statuses sets `AcceptanceTime`, and a change to any other status clears
 * it.
 */
const ENDS: readonly number[] = [ACCEPTED, LEFT, DOWNGRADED]

type StepWish = MaterialStepContent & { IsInspection?: unknown }
type ChangesOf = (record: MaterialAcceptance) => Partial<MaterialAcceptance>

/**
 * Returns the number of steps so far. Throws if the state of the acceptance or the asker's organisation doesn't allow the
 * step.
 */
export function takeMaterialStep(
  call: SignedCall,
  step: TrackedMaterialStep,
  wish: StepWish,
  changesOf: ChangesOf = () => ({}),
): number {
  const { MaterialAcceptanceID: id } = wish.MaterialAcceptanceTracking
  const table = call.store.table(materialAcceptances)
  return performOnce(
    call,
    `material ${step} ${id}`,
    () => {
      const record = requireMaterialAcceptanceForStep(call, id, step)
      const { track, title, next, test } = materialStepEffects[step]
      // A test result may arrive after the batch has left. `failTest` normally leads to EXIT, but
      // a record with the status LEFT keeps it, and only the test status and the log change.
      const Status = next === undefined || (test && isMaterialAcceptanceClosed(record)) ? record.Status : next
      // The order of the spreads matters: `changesOf` comes before the status and the log, so it
      // can't override them. If the status stays the same, `AcceptanceTime` stays, too; if an
      // accepted batch fails its test, the time becomes null.
      const changed: MaterialAcceptance = {
        ...record,
        ...changesOf(record),
        Status,
        InspectionStatus: test ?? record.InspectionStatus,
        // In a test result, `IsInspection` is the number of the result.
        IsInspection: typeof wish.IsInspection === 'boolean' ? wish.IsInspection : record.IsInspection,
        TrackList: [...record.TrackList, trackOf(call, wish, track)],
        ...(Status !== record.Status && { AcceptanceTime: ENDS.includes(Status) ? timeWithDashes() : null }),
      }
      // `testFor` gets the changed record, whose log already includes this step. The arrival can
      // therefore start a required test at once, and the message goes to the people who are next
      // after that.
      notifyMaterialPeople(
        call,
        table.put({ ...changed, InspectionStatus: testFor(changed) }),
        title,
        step === 'cancel' ? MATERIAL_MESSAGE.VOID : undefined,
      )
      // The count includes the new entry. If it is 3, a log of 4 entries tells a repeated request
      // that another step has followed.
      return changed.TrackList.length
    },
    {
      describeLaterStep: (steps, hasChanged) =>
        hasChanged && table.get(id)!.TrackList.length > steps && describeLastMaterialStep(table.get(id)!),
      correct() {
        // A correction replaces the last entry instead of adding one. Type, author and time of the
        // entry stay, while text and images come from the repeated request. `changesOf` runs again
        // on the stored record, and the status isn't touched.
        const record = table.get(id)!
        const last = record.TrackList.at(-1)!
        const { TrackingModel, ImageList } = trackOf(call, wish, last.TrackingModel.MaterialAcceptanceType)
        const corrected = { TrackingModel: { ...last.TrackingModel, Content: TrackingModel.Content }, ImageList }
        table.update(id, { ...changesOf(record), TrackList: [...record.TrackList.slice(0, -1), corrected] })
      },
    },
  )
}

export function confirmMaterialArrival(
  call: SignedCall,
  wish: MaterialStepContent & { MaterialAcceptanceItemList: MaterialAcceptanceItem[] },
) {
  // The contractor confirms the arrival, but doesn't decide on the laboratory test.
  const content = { ...wish, IsInspection: undefined }
  // Both people are checked first, because they have to act after the arrival and would otherwise
  // get no to-do.
  return takeMaterialStep(call, 'confirmArrival', content, ({ ItemList, SupervisorID, ConstructionID }) => {
    if (!isRealId(SupervisorID)) throwRefusal('请选择监理')
    if (!isRealId(ConstructionID)) throwRefusal('请选择单位验收人')
    return {
      ItemList: ItemList.map((line) => {
        // The stored lines lead, and the request supplies only quantities. An unknown sent line is
        // ignored, and a stored line missing from the request gets null.
        const sentLine = wish.MaterialAcceptanceItemList.find(
          ({ MaterialAcceptanceItemID: item }) => item === line.MaterialAcceptanceItemID,
        )
        const refusal = `“${line.MaterialName}”的实收数不正确`
        const ReceiptNumber = parseQuantity(sentLine?.ReceiptNumber, refusal)
        // With 100 planned, 100 received passes and 120 is refused. A planned quantity of null or
        // 0 sets no limit, and an empty received quantity counts as 0 here but is stored as null.
        if (line.EntryNumber && Number(ReceiptNumber) > line.EntryNumber) throwRefusal(refusal)
        return { ...line, ReceiptNumber }
      }),
    }
  })
}

/** Requires a laboratory test, or cancels it while it has no result. */
export function toggleLaboratoryTestRequirement(call: SignedCall, id: string) {
  // The step flips a flag, so running it twice for one request would undo it.
  return performOnce(call, `material test ${id}`, () => {
    const storedRecord = requireMaterialAcceptanceForStep(call, id, 'switchTest')
    const changed = { ...storedRecord, IsInspection: !storedRecord.IsInspection }
    const record = call.store.table(materialAcceptances).put({ ...changed, InspectionStatus: testFor(changed) })
    // Before the arrival, the switch changes only the requirement: no test runs before or after
    // it, so nobody gets a message.
    if (isLaboratoryTestRunning(record) !== isLaboratoryTestRunning(storedRecord))
      notifyMaterialPeople(call, record, record.IsInspection ? '材料需要送检' : '材料无需送检')
    return null
  })
}

/** Creates a record for the next delivery of a batch that has left the site. */
export function supplyMaterialAgain(call: SignedCall, id: string): string {
  return performOnce(call, `material supply ${id}`, () => {
    const previousRecord = requireMaterialAcceptanceForStep(call, id, 'supplyAgain')
    // The copy gets new line IDs and no received quantities, and today becomes its planned date. A
    // record with `Supply` 2 leads to 3, which also ends its name with "第3批".
    const batch = {
      ...previousRecord,
      Supply: (previousRecord.Supply ?? 1) + 1,
      PlanDate: timeWithDashes().slice(0, 10),
      ItemList: previousRecord.ItemList.map((line) => ({
        ...line,
        MaterialAcceptanceItemID: randomUUID(),
        ReceiptNumber: null,
      })),
    }
    // The initial fields must follow the copy. Otherwise the new record would inherit the old
    // status, log and test result. The new ID keeps the previous delivery as a record of its own.
    const record = call.store.table(materialAcceptances).put({
      ...batch,
      ...createInitialMaterialFields(call),
      MaterialAcceptanceID: randomUUID(),
      AcceptanceName: createMaterialAcceptanceName(batch),
    })
    notifyMaterialPeople(call, record, '材料重新供货')
    return record.MaterialAcceptanceID
  })
}
