import { ref } from 'vue'
import {
  confirmerRoles,
  countedFiles,
  dayOf,
  type DocumentValues,
  type FormNode,
  groupFiles,
  groupFilesByName,
  loadedDocument,
  newRoute,
  projectOf,
  settingFor,
  workFlowModelOf,
} from '@/components/approval'
import { askToConfirm } from '@/native/confirming'
import { useQuery } from '@/router/query'
import { type ChangeType, GetEngineeringCompleteModel, SynergyCommandGetModelByID } from '@/services/changeOrders'
import type { ParameterSettingExt } from '@/services/dictionaries'
import { readAttachmentCategories, DOCUMENT_STATUS, readFormRuleTextsOrNone } from '@/services/workflow'
import type { PostRecord } from '@/sync/queue'
import { rethrowWithLogLabel, Utils } from '@/utils'
import { isTrueFlag } from '@/utils/flags'
import { NO_ID } from '@/utils/noId'
import { withReceipts } from './bill'
import { completionChoices } from './completionChoices'
import { type CompletionDraft, completionChecks, emptyCompletion } from './completionValues'
import { sentDay } from './days'
import { KINDS } from './kinds'
import { documentFields, reopened, useOrderForm } from './orderForm'

type Values = DocumentValues<CompletionDraft>

/**
 * Groups the files only by the names of their categories: some were copied from a notice, whose category ids differ.
 */
const byNames: typeof groupFilesByName = (categories, files) =>
  groupFilesByName(
    categories,
    files.map((file) => ({ ...file, FileItemID: NO_ID })),
  )

async function stored(
  type: ChangeType,
  ID: string,
  roles: readonly FormNode[],
  categories: readonly ParameterSettingExt[],
): Promise<Partial<Values>> {
  const { CompleteModel, ChangeName, ItemList, CommonInfos: infos } = await GetEngineeringCompleteModel(ID)
  const order = await SynergyCommandGetModelByID(ID)
  const document = loadedDocument(infos, CompleteModel.Status ?? 0, categories, byNames)
  const { nodes, DeclarationTime } = reopened(type, document, roles, CompleteModel.DeclarationTime)
  return {
    ...document,
    nodes,
    record: {
      ...emptyCompletion(type),
      ...CompleteModel,
      ChangeName,
      DeclarationTime,
      bill: withReceipts(ItemList ?? []),
      ...(order && { SynergyCommandID: order.SynergyCommandID, SynergyCommandName: order.SynergyCommandName }),
      ConstructionStartTime: dayOf(CompleteModel.ConstructionStartTime),
      ConstructionEndTime: dayOf(CompleteModel.ConstructionEndTime),
    },
  }
}

/** Asks the user before he submits a completion without costs, for which nothing will be paid. */
async function isMeant(type: ChangeType, { record, wanted }: Values): Promise<boolean> {
  if (!KINDS[type].completion.asksForCosts || wanted === DOCUMENT_STATUS.DRAFT || isTrueFlag(record.IsProduceCost))
    return true
  return askToConfirm('操作确认', '当前确认单未产生费用，是否提交。', ' 提交')
}

async function send(type: ChangeType, ID: string, values: Values, post: PostRecord) {
  const {
    hasRoles,
    completion: { lines, sendsWholeFiles, joinsCostSystem },
  } = KINDS[type]
  const WorkFlowModel = await workFlowModelOf(values, { hasRoles }).catch(rethrowWithLogLabel(lines.photos))
  if (sendsWholeFiles) WorkFlowModel.FileItemList = countedFiles(values.groups)
  const { bill, removedBill, ...record } = values.record
  const answer = await post(ID ? 'UpdateEngineeringComplete' : 'CreateEngineeringComplete', {
    CompleteModel: {
      ...record,
      isOrderFree: undefined,
      ConstructionStartTime: sentDay(record.ConstructionStartTime),
      ConstructionEndTime: sentDay(record.ConstructionEndTime),
      ...documentFields(values, WorkFlowModel),
    },
    SynergyCommandID: record.SynergyCommandID,
    CompleteItemList: [...bill, ...removedBill],
    WorkFlowModel,
  })
  if (!joinsCostSystem) return
  // Doesn't wait for the cost system: the completion is stored even if this request fails.
  post('ZavivivuvuPullCompleteStatus', answer.PostContent).catch((error: unknown) => Utils.showErrorTips(error))
}

/** The form of a completion, which reports that the work of a change is done, with its bill. */
export function useCompletionForm(type: ChangeType) {
  const { ID } = useQuery({ ID: 'text' })
  const { itemName, lines, roles: confirmers, route } = KINDS[type].completion
  const roles = ref<FormNode[]>([])
  const rules = ref<string[]>([])
  let categories: readonly ParameterSettingExt[] = []

  async function readSettings() {
    const setting = settingFor(ID, lines.start)
    if (confirmers) roles.value = await setting(confirmerRoles(confirmers), [])
    rules.value = await setting(readFormRuleTextsOrNone(), [])
    categories = await setting(readAttachmentCategories(itemName), [])
  }

  const order = useOrderForm<CompletionDraft>(type, {
    id: ID,
    route,
    roles,
    partyB: ({ PartyBOrgID }) => PartyBOrgID,
    noUnit: '请先选择联系单',
    record: emptyCompletion(type),
    line: lines.save,
    async start() {
      await readSettings().catch(rethrowWithLogLabel(lines.start))
      if (ID) return stored(type, ID, roles.value, categories).catch(rethrowWithLogLabel(lines.record))
      return {
        record: { ...emptyCompletion(type), ...projectOf() },
        nodes: newRoute(roles.value, route),
        groups: groupFiles(categories, []),
      }
    },
    checks: completionChecks(type),
    agree: (values) => isMeant(type, values),
    send: (values, post) => send(type, ID, values, post),
  })

  return { ...order, rules, choices: completionChoices(type, order.form.values, () => categories) }
}
