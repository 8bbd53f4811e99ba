import { ref } from 'vue'
import {
  readApproverRoles,
  attachmentsNumberedFromOne,
  dayTextOrNull,
  type DocumentValues,
  type Approver,
  groupFilesByCategoryId,
  groupFilesByCategoryName,
  formValuesOfDocument,
  initialApprovers,
  projectOfDocument,
  createFormSettingReader,
  createWorkFlowModel,
} from '@/components/approval'
import { askToConfirm } from '@/native/confirming'
import { useQuery } from '@/router/query'
import { type ChangeType, GetEngineeringCompleteModel, SynergyCommandGetModelByID } from '@/services/changeOrders'
import type { ParameterSettingExt } from '@/services/dictionaries'
import {
  readAttachmentCategories,
  APPROVAL_DOCUMENT_STATUS,
  readApprovalFormExplanationsOrNone,
} from '@/services/workflow'
import type { PostRecord } from '@/sync/queue'
import { createRethrowerWithLogLabel, logHandledError } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { withVerifiedQuantities } from './bill'
import { createChangeCompletionChoosers } from './completionChoices'
import { type CompletionDraft, changeCompletionFormChecks, emptyChangeCompletion } from './completionValues'
import { dayAsServerTime } from './days'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import { changeOrderDocumentFields, updateReopenedDraft, useChangeOrderForm } from './orderForm'

type Values = DocumentValues<CompletionDraft>

/**
 * Groups the files by the names of their categories, and clears their category ids: files copied from a notice have the
 * ids of other categories.
 */
const byNames: typeof groupFilesByCategoryName = (categories, files) =>
  groupFilesByCategoryName(
    categories,
    files.map((file) => ({ ...file, FileItemID: NO_ID })),
  )

async function stored(
  type: ChangeType,
  ID: string,
  roles: readonly Approver[],
  categories: readonly ParameterSettingExt[],
): Promise<Partial<Values>> {
  const { CompleteModel, ChangeName, ItemList, CommonInfos: infos } = await GetEngineeringCompleteModel(ID)
  const order = await SynergyCommandGetModelByID(ID)
  const document = formValuesOfDocument(infos, CompleteModel.Status ?? 0, categories, byNames)
  const { nodes, DeclarationTime } = updateReopenedDraft(type, document, roles, CompleteModel.DeclarationTime)
  return {
    ...document,
    nodes,
    record: {
      ...emptyChangeCompletion(type),
      ...CompleteModel,
      ChangeName,
      DeclarationTime,
      bill: withVerifiedQuantities(ItemList ?? []),
      ...(order && { SynergyCommandID: order.SynergyCommandID, SynergyCommandName: order.SynergyCommandName }),
      ConstructionStartTime: dayTextOrNull(CompleteModel.ConstructionStartTime),
      ConstructionEndTime: dayTextOrNull(CompleteModel.ConstructionEndTime),
    },
  }
}

/** Asks the user before he submits a completion without costs. Returns false if he declines. */
async function isMeant(type: ChangeType, { record, requestedStatus }: Values): Promise<boolean> {
  if (
    !CHANGE_TYPE_SETTINGS[type].completion.asksForCosts ||
    requestedStatus === APPROVAL_DOCUMENT_STATUS.DRAFT ||
    record.IsProduceCost
  )
    return true
  return askToConfirm('操作确认', '当前确认单未产生费用，是否提交。', ' 提交')
}

async function send(type: ChangeType, ID: string, values: Values, post: PostRecord) {
  const {
    hasRoles,
    completion: { lines, sendsWholeFiles, joinsCostSystem },
  } = CHANGE_TYPE_SETTINGS[type]
  const WorkFlowModel = await createWorkFlowModel(values, { hasRoles }).catch(createRethrowerWithLogLabel(lines.photos))
  if (sendsWholeFiles) WorkFlowModel.FileItemList = attachmentsNumberedFromOne(values.groups)
  const { bill, removedBill, ...record } = values.record
  const answer = await post(ID ? 'UpdateEngineeringComplete' : 'CreateEngineeringComplete', {
    CompleteModel: {
      ...record,
      isOrderFree: undefined,
      ConstructionStartTime: dayAsServerTime(record.ConstructionStartTime),
      ConstructionEndTime: dayAsServerTime(record.ConstructionEndTime),
      ...changeOrderDocumentFields(values, WorkFlowModel),
    },
    SynergyCommandID: record.SynergyCommandID,
    CompleteItemList: [...bill, ...removedBill],
    WorkFlowModel,
  })
  if (!joinsCostSystem) return
  // Doesn't wait for the cost system: the completion is stored even if this request fails.
  post('ZavivivuvuPullCompleteStatus', answer.PostContent).catch(logHandledError)
}

/** The form of a completion, which reports that the work of a change is done, with its bill. */
export function useChangeCompletionForm(type: ChangeType) {
  const { ID } = useQuery({ ID: 'text' })
  const { itemName, lines, roles: confirmers, route } = CHANGE_TYPE_SETTINGS[type].completion
  const roles = ref<Approver[]>([])
  const rules = ref<string[]>([])
  let categories: readonly ParameterSettingExt[] = []

  async function readSettings() {
    const setting = createFormSettingReader(ID, lines.start)
    if (confirmers) roles.value = await setting(readApproverRoles(confirmers), [])
    rules.value = await setting(readApprovalFormExplanationsOrNone(), [])
    categories = await setting(readAttachmentCategories(itemName), [])
  }

  const order = useChangeOrderForm<CompletionDraft>(type, {
    id: ID,
    route,
    roles,
    partyB: ({ PartyBOrgID }) => PartyBOrgID,
    noFirmText: '请先选择联系单',
    record: emptyChangeCompletion(type),
    logLabel: lines.save,
    async loadRecord() {
      await readSettings().catch(createRethrowerWithLogLabel(lines.start))
      if (ID) return stored(type, ID, roles.value, categories).catch(createRethrowerWithLogLabel(lines.record))
      return {
        record: { ...emptyChangeCompletion(type), ...projectOfDocument() },
        nodes: initialApprovers(roles.value, route),
        groups: groupFilesByCategoryId(categories, []),
      }
    },
    checks: changeCompletionFormChecks(type),
    confirmSending: (values) => isMeant(type, values),
    send: (values, post) => send(type, ID, values, post),
  })

  return { ...order, rules, choices: createChangeCompletionChoosers(type, order.form.values, () => categories) }
}
