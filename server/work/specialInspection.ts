/*
 * Runs special inspections on the server: a batch is created from a template, its items are scored
 * class by class, classes are submitted, and finishing the batch turns their scores into a total.
 * Batches, class states and item results lie in three tables joined by `InspectionBatchID`. Two
 * locks keep the scores consistent: a submitted class takes no results until it is revoked, and a
 * finished batch lets no class be revoked until it is reopened. The scoring rules are those in the
 * shared `scores` module, and writes by inspectors pass through `ownBatch`.
 */
import { randomUUID } from 'node:crypto'
import type {
  InspectionBatchFields,
  InspectionBatchOverview,
  ClassResults,
  InspectionClassState,
  InspectionBatchModel,
  ItemRegistration,
  ItemResult,
  MeasureRegistration,
  MeasureResult,
  NumberedFile,
  InspectionTemplateClass,
} from '../../src/services/specialInspection/records'
import {
  INSPECTION_BATCH_STATUS,
  checkItemTree,
  INSPECTION_CLASS_STATUS,
  inspectionClassScore,
  hasItemResult,
  applyResultsToCheckItems,
  checkItemsToScore,
  scoreMeasurement,
  sumUpDeductions,
  weightedScoreOfClasses,
} from '../../src/services/specialInspection/scores'
import { roundedText } from '../../src/utils/decimals'
import { throwRefusal, type SignedCall, timeWithSlashes, State } from '../action'
import { describeForeignEdit, currentEditFields } from '../company/edits'
import { isInIdList, omitFields } from '../company/lists'
import { performOnce } from '../company/receipts'
import { projects } from '../company/records'
import { inspectionTemplateClasses, inspectionItems, inspectionTemplates } from '../dictionaries/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { sendMessage } from './tasks'

/**
 * The stored form of a batch. `createInspectionBatchModel` removes the two additional fields
 * before a batch is returned to a client.
 */
export interface InspectionBatch extends InspectionBatchModel {
  images: NumberedFile[]
  /** Accounts that have created or changed the batch. */
  handlers: string[]
}

interface OfClass {
  InspectionBatchID: string
  InspectionTemplateChildID: string
  /** The account that has entered the result or submitted the class. */
  CreaterID: string
}

/**
 * Created when a class is first submitted. A class without such a record counts as open, just like
 * one that was revoked.
 */
export type InspectionBatchClass = InspectionClassState & OfClass & { InspectionBatchChildID: string }

type JudgedItem = OfClass & ItemResult
type MeasuredItem = OfClass & MeasureResult & { images: NumberedFile[] }
export type InspectionBatchDetail = JudgedItem | MeasuredItem

/**
 * The presence of `images` alone tells the two kinds of results apart, so a measurement must be
 * stored with a list of images even if it is empty.
 */
const isMeasured = (detail: InspectionBatchDetail): detail is MeasuredItem => 'images' in detail

export const inspectionBatches = defineTable<InspectionBatch>('inspectionBatch', 'InspectionBatchID', {
  project: 'ProID',
})
export const inspectionBatchClasses = defineTable<InspectionBatchClass>(
  'inspectionBatchClass',
  'InspectionBatchChildID',
  {
    by: 'InspectionBatchID',
    of: inspectionBatches,
  },
)
export const inspectionBatchDetails = defineTable<InspectionBatchDetail>(
  'inspectionBatchDetail',
  'InspectionBatchDetailID',
  {
    by: 'InspectionBatchID',
    of: inspectionBatches,
  },
)

/** Whether this person is an inspector or the project manager of the batch, or gets a copy. */
export const isPersonOfBatch = ({ PrincipalID, PersonLiableID, CcAccountStr }: InspectionBatch, id: string) =>
  [PrincipalID, PersonLiableID, CcAccountStr].some((ids) => isInIdList(ids, id))

export const createInspectionBatchModel = (batch: InspectionBatch): InspectionBatchModel =>
  omitFields(batch, 'images', 'handlers')

/** Returns the batch. Throws unless the asker is one of its inspectors. */
function ownBatch({ store, asker }: SignedCall, id: string): InspectionBatch {
  const batch = store.table(inspectionBatches).get(id) ?? throwRefusal('该批次已被删除')
  // `PrincipalID` holds a list of IDs, so a batch can have several inspectors with equal rights.
  if (!isInIdList(batch.PrincipalID, asker.account.ID)) throwRefusal('只有检查人可以操作该批次')
  return batch
}

/**
 * Changes to a stored batch go through here, so that its handlers and edit fields stay up to date.
 * Does not check who is asking: callers do that.
 */
function change(call: SignedCall, batch: InspectionBatch, fields: Partial<InspectionBatch>) {
  // The set keeps an account from being listed twice when it changes the batch again.
  const handlers = [...new Set([...batch.handlers, call.asker.account.ID])]
  // The handlers and edit fields come last, so they win over anything in `fields`.
  return call.store
    .table(inspectionBatches)
    .update(batch.InspectionBatchID, { ...fields, handlers, ...currentEditFields(call) })
}

/** Picks the fields that users may set in a batch. How it is scored follows from its template. */
function fieldsOf({ store }: SignedCall, wish: InspectionBatchFields) {
  const template = store.table(inspectionTemplates).get(wish.InspectionTemplateID) ?? throwRefusal('巡检模板不存在')
  const { InspectionBatchName, CheckType, PrincipalID, PrincipalName, PersonLiableID, PersonLiableName } = wish
  if (!PrincipalID) throwRefusal('请选择检查人')
  // Name and scoring are copied from the template, whatever the request says about them. Optional
  // fields that were not sent become empty, so an update without a note clears the old note.
  return {
    InspectionBatchName,
    CheckType,
    PrincipalID,
    PrincipalName,
    PersonLiableID,
    PersonLiableName,
    InspectionTemplateID: template.InspectionTemplateID,
    InspectionTemplateName: template.TemplateName,
    ScoringType: template.ScoringType,
    IsOpenScore: template.IsOpenScore,
    SupervisorID: wish.SupervisorID ?? '',
    SupervisorName: wish.SupervisorName ?? '',
    CcAccountStr: wish.CcAccountStr ?? '',
    CcAccountNameStr: wish.CcAccountNameStr ?? '',
    ContractRangeID: wish.ContractRangeID ?? null,
    ContractRangeName: wish.ContractRangeName ?? null,
    PlanDate: wish.PlanDate,
    Note: wish.Note ?? '',
  }
}

/**
 * Shared by updates and by repeated creations. The template is looked up and the request checked
 * before anything is written.
 */
function changeFields(call: SignedCall, batch: InspectionBatch, wish: InspectionBatchFields) {
  const fields = fieldsOf(call, wish)
  const { InspectionBatchID } = batch
  // Refuses another template once the batch has scores: they belong to items of the present one.
  if (
    fields.InspectionTemplateID !== batch.InspectionTemplateID &&
    call.store.table(inspectionBatchDetails).where({ InspectionBatchID }).length
  )
    throwRefusal('该批次已有评分，不能更换模板')
  return change(call, batch, fields)
}

export function createInspectionBatch(call: SignedCall, wish: InspectionBatchFields): InspectionBatchModel {
  const table = call.store.table(inspectionBatches)
  const id = performOnce(
    call,
    'inspection batch',
    () => {
      // The project is fixed at creation: `fieldsOf` does not pick it, so later updates cannot
      // move a batch to another project.
      const { ProID, ProName } = call.store.table(projects).get(wish.ProID) ?? throwRefusal('项目不存在')
      const InspectionBatchID = randomUUID()
      // The fields from the request come first, and the state of a new batch is set after them.
      // The creator is the first handler, even if he is not an inspector.
      table.put({
        ...fieldsOf(call, wish),
        InspectionBatchID,
        ProID,
        ProName,
        CreateTime: timeWithSlashes(),
        Status: INSPECTION_BATCH_STATUS.OPEN,
        IsDeleted: false,
        IsClosed: false,
        ConstructionArea: null,
        FractionalFloating: null,
        SituationDescription: null,
        TotalScore: null,
        images: [],
        handlers: [call.asker.account.ID],
      })
      return InspectionBatchID
    },
    {
      describeLaterStep: (batchID, hasChanged) => hasChanged && describeForeignEdit(call, table.get(batchID)!),
      // Applies the repeated request to the batch from the first run, under the same rule about
      // templates as an ordinary update.
      correct: (batchID) => void changeFields(call, table.get(batchID)!, wish),
    },
  )
  // Read again by its ID, so that the response includes the changes of a repeated request.
  return createInspectionBatchModel(table.get(id)!)
}

export function updateInspectionBatch(call: SignedCall, wish: InspectionBatchFields): void {
  changeFields(call, ownBatch(call, wish.InspectionBatchID), wish)
}

/**
 * A batch has no list of classes of its own. They follow from its template, which is why the
 * template must not change once there are scores.
 */
const classesOf = (store: Store, { InspectionTemplateID }: Pick<InspectionBatchModel, 'InspectionTemplateID'>) =>
  store.table(inspectionTemplateClasses).where({ InspectionTemplateID })

/**
 * Gives undefined for a class that was never submitted.
 */
const classState = (store: Store, InspectionBatchID: string, InspectionTemplateChildID: string) =>
  store.table(inspectionBatchClasses).where({ InspectionBatchID, InspectionTemplateChildID })[0]

/** The results of a class, in the form that `applyResultsToCheckItems` needs. */
function resultsOf(store: Store, InspectionBatchID: string, InspectionTemplateChildID: string) {
  // Both kinds of results share one table, and are separated here into the lists that the scoring
  // expects.
  const details = store.table(inspectionBatchDetails).where({ InspectionBatchID, InspectionTemplateChildID })
  const measurements = details.filter(isMeasured)
  return {
    InspectionBatchDetailList: details.filter((detail): detail is JudgedItem => !isMeasured(detail)),
    InspectionBatchMeasureDetailList: measurements.map((detail) => omitFields(detail, 'images')),
    InspectionBatchMeasureImgList: measurements.flatMap(({ images, InspectionBatchDetailID: BusinessID }) =>
      images.map((image) => ({ ...image, BusinessID })),
    ),
  }
}

interface OfBatch {
  InspectionBatchID: string
  InspectionTemplateChildID?: string
}

/** The states of all classes of a batch, or the state and the results of one class. */
export function readClassResults(
  { store }: SignedCall,
  { InspectionBatchID, InspectionTemplateChildID }: OfBatch,
): ClassResults {
  // Without a class ID the second condition is left out, and the states of all classes are found.
  const states = store
    .table(inspectionBatchClasses)
    .where({ InspectionBatchID, ...(InspectionTemplateChildID && { InspectionTemplateChildID }) })
  // Results are read for a single class only. For a whole batch the three lists stay empty.
  const results = InspectionTemplateChildID
    ? resultsOf(store, InspectionBatchID, InspectionTemplateChildID)
    : { InspectionBatchDetailList: [], InspectionBatchMeasureDetailList: [], InspectionBatchMeasureImgList: [] }
  return { InspectionBatchChildList: states, ...results }
}

type Target = Pick<ItemRegistration, 'InspectionBatchID' | 'InspectionTemplateChildID' | 'InspectionCheckItemID'>

/** Returns the check item, its stored result if there is one, and the fields that a new result needs to replace it. */
function placeOf(call: SignedCall, { InspectionBatchID, InspectionTemplateChildID, InspectionCheckItemID }: Target) {
  const { store, asker } = call
  ownBatch(call, InspectionBatchID)
  // Scores of a submitted class are locked, since its `TotalScore` was worked out at submission
  // and would no longer match. A class without a state passes.
  if (classState(store, InspectionBatchID, InspectionTemplateChildID)?.Status === INSPECTION_CLASS_STATUS.SUBMITTED) {
    throwRefusal('该分类的评分已提交，请先撤销评分')
  }
  const item = store.table(inspectionItems).get(InspectionCheckItemID)
  // The item must belong to the class whose state was just tested. Otherwise an item of a
  // submitted class could be changed by naming an open one.
  if (item?.InspectionTemplateChildID !== InspectionTemplateChildID) throwRefusal('检查项不存在')
  // An item has one result per batch. Reusing its ID makes `put` replace the old result, and a new
  // ID is drawn when there is none.
  const [storedDetail] = store.table(inspectionBatchDetails).where({ InspectionBatchID, InspectionCheckItemID })
  const place = {
    InspectionBatchDetailID: storedDetail?.InspectionBatchDetailID ?? randomUUID(),
    InspectionBatchID,
    InspectionTemplateChildID,
    InspectionCheckItemID,
    CreaterID: asker.account.ID,
    ...currentEditFields(call),
  }
  return { item, storedDetail, place }
}

/**
 * The deduction may arrive as text: "5" becomes 5, and an empty text or no number becomes 0.
 */
export function registerInspectionItemResult(call: SignedCall, wish: ItemRegistration): void {
  const { IsQualified, Deduction } = wish
  call.store
    .table(inspectionBatchDetails)
    .put({ ...placeOf(call, wish).place, IsQualified, Deduction: Number(Deduction) || 0 })
}

export function registerInspectionMeasurement(call: SignedCall, wish: MeasureRegistration) {
  const { InspectionBatchMeasureDetailModel: model, InspectionBatchMeasureImgList: images } = wish
  const { item, storedDetail, place } = placeOf(call, model)
  // Stores the count and the score that `scoreMeasurement` returns, not values claimed by the
  // request. The highest possible score comes from the item.
  const { count: Total, burst, actualScore } = scoreMeasurement(model.Total, model.Burst, item.Score)
  // `IsRecord` is set on a computer, so a result from a phone keeps it.
  const IsRecord = storedDetail !== undefined && isMeasured(storedDetail) && storedDetail.IsRecord
  const result = { ...place, Total, Burst: burst ?? 0, Score: Number(actualScore), IsRecord }
  // The empty list matters: without `images`, `isMeasured` would take this for a judged item. The
  // response leaves the images out.
  call.store.table(inspectionBatchDetails).put({ ...result, images: images ?? [] })
  return { InspectionBatchMeasureDetailModel: result }
}

/** The items of a class with their results, scored as on the phone. */
function scoredTree(
  store: Store,
  InspectionBatchID: string,
  { InspectionTemplateChildID, ScoringType }: InspectionTemplateClass,
) {
  // The order of the steps counts: the tree is built, the results are entered into it, and then
  // the deductions are summed up. The last two change the tree in place.
  const tree = checkItemTree(store.table(inspectionItems).where({ InspectionTemplateChildID }), ScoringType)
  applyResultsToCheckItems(tree, ScoringType, resultsOf(store, InspectionBatchID, InspectionTemplateChildID))
  sumUpDeductions(tree)
  return tree
}

export function submitInspectionClass(
  call: SignedCall,
  { InspectionBatchID, InspectionTemplateChildID: id = '' }: OfBatch,
): InspectionClassState {
  const { store, asker } = call
  const batch = ownBatch(call, InspectionBatchID)
  const state = classState(store, InspectionBatchID, id)
  // Submitting a class twice is no error: either the first response was lost, or a colleague was faster.
  if (state?.Status === INSPECTION_CLASS_STATUS.SUBMITTED) return state
  // Searched among the classes of the batch's own template, so a class of another template cannot
  // be submitted.
  const part =
    classesOf(store, batch).find((each) => each.InspectionTemplateChildID === id) ?? throwRefusal('分类不存在')
  const tree = scoredTree(store, InspectionBatchID, part)
  // Applies to classes marked `IsMustCheck`. Other classes may be submitted with gaps, or with no
  // results at all.
  if (part.IsMustCheck && !checkItemsToScore(tree).every(hasItemResult)) throwRefusal('所有检查项必须检查')
  // A class that was revoked before keeps its ID, so its old state is replaced. Score and weight
  // are fixed here and serve as the input for the total of the batch.
  return store.table(inspectionBatchClasses).put({
    InspectionBatchChildID: state?.InspectionBatchChildID ?? randomUUID(),
    InspectionBatchID,
    InspectionTemplateChildID: id,
    Status: INSPECTION_CLASS_STATUS.SUBMITTED,
    TotalScore: Number(inspectionClassScore(tree, part.ScoringType)),
    Weights: part.Weights,
    CreaterID: asker.account.ID,
  })
}

export function revokeInspectionClass(
  call: SignedCall,
  wish: { InspectionBatchID: string; InspectionBatchChildID: string },
): InspectionClassState {
  // The batch is found through the stored state, not through the batch ID in the request. The
  // right to revoke is thus tested on the batch that the class really belongs to.
  const state = call.store.table(inspectionBatchClasses).get(wish.InspectionBatchChildID) ?? throwRefusal('分类不存在')
  // The total of a finished batch was built from its submitted classes, so opening one of them
  // would leave a total without its basis.
  if (ownBatch(call, state.InspectionBatchID).Status === INSPECTION_BATCH_STATUS.FINISHED)
    throwRefusal('请先取消批次评分')
  // Changes the status alone. The item results stay, and the next submission works out the score
  // anew.
  return call.store
    .table(inspectionBatchClasses)
    .update(state.InspectionBatchChildID, { Status: INSPECTION_CLASS_STATUS.OPEN })
}

/**
 * An empty entry means that nothing was entered, and must not become 0, which is what `Number('')`
 * gives. "3.2" becomes 3.2, and a real 0 stays 0.
 */
const numberIn = (entry?: number | string | null) =>
  entry === undefined || entry === null || entry === '' ? null : Number(entry)

/**
 * Describes the overview completely: what the request leaves out is set to null, and a missing
 * list of images removes the stored ones.
 */
const overviewOf = ({
  InspectionBatchModel: model,
  InspectionBatchImgList,
}: InspectionBatchOverview): Partial<InspectionBatch> => ({
  ConstructionArea: numberIn(model.ConstructionArea),
  FractionalFloating: numberIn(model.FractionalFloating),
  SituationDescription: model.SituationDescription ?? null,
  images: InspectionBatchImgList ?? [],
})

const idOf = ({ InspectionBatchModel }: InspectionBatchOverview) => InspectionBatchModel.InspectionBatchID ?? ''

/**
 * Saves a draft of the overview, without touching the status or the total. A finished batch has to
 * be reopened first.
 */
export function saveBatchOverview(call: SignedCall, wish: InspectionBatchOverview): InspectionBatchModel {
  const batch = ownBatch(call, idOf(wish))
  if (batch.Status === INSPECTION_BATCH_STATUS.FINISHED) throwRefusal('该批次已完成检查')
  return createInspectionBatchModel(change(call, batch, overviewOf(wish)))
}

/** The weighted score of all classes, without the bonus for the whole batch. Throws unless all are submitted. */
function totalOf(store: Store, batch: InspectionBatch): number {
  // Goes through the classes of the template rather than the stored states, so a class that was
  // never submitted appears as undefined and is noticed.
  const states = classesOf(store, batch).map(({ InspectionTemplateChildID: id }) =>
    classState(store, batch.InspectionBatchID, id),
  )
  if (states.some((state) => state?.Status !== INSPECTION_CLASS_STATUS.SUBMITTED)) throwRefusal('分类未全部提交')
  // The test above has ruled out undefined, which makes the cast valid. The sum is rounded to
  // three decimals.
  return Number(roundedText(weightedScoreOfClasses(states as InspectionBatchClass[]), 3))
}

function tellFinished(
  { store }: SignedCall,
  { InspectionBatchID, InspectionBatchName, ProID, ...batch }: InspectionBatch,
) {
  const place = store.table(projects).get(ProID)
  // The copy list is a text with commas. Empty parts are dropped, so that a batch without a
  // manager or copies causes no message to an empty ID.
  const people = [batch.PersonLiableID, ...(batch.CcAccountStr ?? '').split(',')].filter(Boolean)
  // The set gives a manager who is also on the copy list one message instead of two. Without the
  // project nobody is told, as the message needs it as its place.
  for (const id of place ? new Set(people) : []) {
    sendMessage(store, id, {
      module: 14,
      record: InspectionBatchID,
      place: place!,
      next: [],
      code: 8,
      title: '专项检查已完成',
      text: InspectionBatchName,
    })
  }
}

export function finishInspectionBatch(call: SignedCall, wish: InspectionBatchOverview): InspectionBatchModel {
  const batch = ownBatch(call, idOf(wish))
  // Worked out before anything is written, so an open class refuses the request and leaves the
  // batch as it was. A batch without scores gets null and does not need submitted classes.
  const TotalScore = batch.IsOpenScore ? totalOf(call.store, batch) : null
  const finished = change(call, batch, { ...overviewOf(wish), TotalScore, Status: INSPECTION_BATCH_STATUS.FINISHED })
  // `batch` still has the status from before the change. Finishing again updates the overview
  // without new messages, but after a reopening the people are told once more.
  if (batch.Status !== INSPECTION_BATCH_STATUS.FINISHED) tellFinished(call, finished)
  return createInspectionBatchModel(finished)
}

/**
 * Opens the batch again so that its classes can be revoked. The old total stays in the record
 * until the batch is finished anew.
 */
export function reopenInspectionBatch(call: SignedCall, id: string): InspectionBatchModel {
  const batch = ownBatch(call, id)
  // Refused with a state of its own, so that the client can tell a batch closed in the meantime
  // from an ordinary refusal.
  if (batch.IsClosed) throwRefusal('该批次已关闭', State.alreadyHandled)
  return createInspectionBatchModel(change(call, batch, { Status: INSPECTION_BATCH_STATUS.OPEN }))
}

/**
 * Closing is separate from the status: an open batch can be closed as well as a finished one, and
 * its status stays as it was.
 */
export function closeInspectionBatch(call: SignedCall, id: string): void {
  change(call, ownBatch(call, id), { IsClosed: true })
}
