import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { pagePath } from '@/app/pagePath'
import {
  confirmerRoles, countedFiles, dayOf, type DocumentForm, type DocumentValues, type FormNode, groupFiles,
  groupFilesByName, initiator, loadedDocument, newRoute, photoOf, pictureOf, projectOf, rememberRoute,
  routeWithRoles, today, useApprovers, useDocumentForm, workFlowModelOf,
} from '@/components/approval'
import { choose } from '@/components/choose'
import { whileWaiting } from '@/components/waiting'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import {
  type ChangeNotice, type ChangeType, GetEngineeringCompleteModel, GetEngineeringContactModel, SynergyCommandGetModelByID,
  SynergyCommandGetSynergyCommandList, type SynergyCommand,
} from '@/services/changeOrders'
import type { ParameterSettingExt } from '@/services/costDocuments'
import { attachmentCategories, GetParameter, SETTINGS } from '@/services/workflow'
import type { PostRecord } from '@/sync/queue'
import { failedAt, Utils } from '@/utils'
import { NO_ID } from '@/utils/noId'
import { type BillPair, withReceipts } from './bill'
import { type CompletionDraft, completionChecks, emptyCompletion, USED_ORDER } from './completionValues'
import { sentDay } from './days'
import { COMPLETION_PAGES } from './kinds'

type Values = DocumentValues<CompletionDraft>

const ROUTE = 'engineeringComplete'
const ISSUED = 2
/** Where the forms are in their work, for the error log. */
const LINES = {
  1: { start: '141', notice: '205', record: '260', photos: '432', save: '466' },
  2: { start: '141', notice: '206', record: '261', photos: '451', save: '502' },
} as const
const SEND_WITHOUT_COSTS = 1

async function stored(
  type: ChangeType, ID: string, roles: readonly FormNode[], categories: readonly ParameterSettingExt[],
): Promise<Partial<Values>> {
  const { CompleteModel, ChangeName, ItemList, CommonInfos: infos } = await GetEngineeringCompleteModel(ID)
  const order = await SynergyCommandGetModelByID(ID)
  const document = loadedDocument(infos, CompleteModel.Status ?? 0, categories, byNames)
  return {
    ...document,
    nodes: document.isEdit || !roles.length ? document.nodes : routeWithRoles(initiator(), roles, document.nodes),
    record: {
      ...emptyCompletion(type), ...CompleteModel, ChangeName, bill: withReceipts(ItemList ?? []),
      ...(order && { SynergyCommandID: order.SynergyCommandID, SynergyCommandName: order.SynergyCommandName }),
      ConstructionStartTime: dayOf(CompleteModel.ConstructionStartTime), ConstructionEndTime: dayOf(CompleteModel.ConstructionEndTime),
      DeclarationTime: type === 1 && !document.isEdit ? today() : CompleteModel.DeclarationTime,
    },
  }
}

/** Its files have come through notices, too: only the names of their categories count. */
const byNames: typeof groupFilesByName = (categories, files) =>
  groupFilesByName(categories, files.map((file) => ({ ...file, FileItemID: NO_ID })))

/** Without a bill nothing is paid: that may be an oversight. */
async function isMeant(type: ChangeType, { record, wanted }: Values): Promise<boolean> {
  if (type === 2 || wanted === 1 || record.IsProduceCost === 1) return true
  return await NativeUI.showDialog('操作确认', '当前确认单未产生费用，是否提交。', ['取消', ' 提交']) === SEND_WITHOUT_COSTS
}

async function send(type: ChangeType, ID: string, values: Values, post: PostRecord) {
  const WorkFlowModel = await workFlowModelOf(values, { hasRoles: type === 1 }).catch(failedAt(LINES[type].photos))
  if (type === 1) WorkFlowModel.FileItemList = countedFiles(values.groups)
  const { bill, removedBill, ...record } = values.record
  const answer = await post(ID ? 'UpdateEngineeringComplete' : 'CreateEngineeringComplete', {
    CompleteModel: {
      ...record, isOrderFree: undefined, Status: values.wanted, ...(type === 1 ? values.wanted === 2 && { SealStatus: 1 } : projectOf()),
      ConstructionStartTime: sentDay(record.ConstructionStartTime), ConstructionEndTime: sentDay(record.ConstructionEndTime),
      workFlowAccountNameIds: values.copied.map(({ AccountID }) => AccountID).join(),
      workFlowAccountNameStr: values.copied.map(({ AccountName }) => AccountName).join(), ...pictureOf(WorkFlowModel),
    },
    SynergyCommandID: record.SynergyCommandID, CompleteItemList: [...bill, ...removedBill], WorkFlowModel,
  })
  if (type === 2) return
  // The cost system learns of it by itself; the completion stands without it, too.
  post('ZavivivuvuPullCompleteStatus', answer.PostContent).catch((error: unknown) => Utils.showErrorTips(error))
}

/** What the user chooses on other pages. */
function choicesOf(type: ChangeType, values: Values, categories: () => readonly ParameterSettingExt[]) {
  /** The notice that was chosen last: what comes of an earlier one is late. */
  let newest = ''

  async function takeOrder(EngineeringContactID: string) {
    const [order] = await SynergyCommandGetSynergyCommandList(
      { EngineeringContactID, OrderBy: 'CreateTime DESC', Status: ISSUED }) ?? []
    if (!order || newest !== EngineeringContactID) return
    values.record.isOrderFree = order.IsSubmitComplete
    if (!order.IsSubmitComplete) shell.toast(USED_ORDER)
    Object.assign(values.record, {
      PartyBOrgID: order.PartyBID, PartyBName: order.ConstructionUnit, SynergyCommandID: order.SynergyCommandID,
      SynergyCommandName: order.SynergyCommandName,
    })
  }

  async function takeNotice(EngineeringContactID: string) {
    newest = EngineeringContactID
    const { Contact, CommonInfos: infos } = await GetEngineeringContactModel(EngineeringContactID)
    if (newest !== EngineeringContactID) return
    Object.assign(values.record, {
      EngineeringContactID, ChangeName: Contact.ChangeName, ChangeDesciption: Contact.PositionDesciption, PartyBOrgID: '',
      PartyBName: '', SynergyCommandID: '', SynergyCommandName: '',
    })
    if (type === 1) await takeOrder(EngineeringContactID)
    if (newest !== EngineeringContactID) return
    values.photos = (infos?.ImageList ?? []).map((image) => ({ ...photoOf(image), ID: undefined, isFileUrl: true }))
    const files = (infos?.FileItemList ?? []).map((file) => ({ ...file, ID: undefined }))
    values.groups = groupFilesByName(categories(), files)
  }

  return {
    async chooseNotice() {
      const ProjectID = (type === 1 ? values.record : projectOf()).ProID ?? ''
      const notice = await choose<ChangeNotice>('selectProjectContact', { ProjectID, ChangeType: type }, 's_c_d')
      if (!notice?.EngineeringContactID || notice.EngineeringContactID === values.record.EngineeringContactID) return
      const { EngineeringContactID } = notice
      await whileWaiting(() => takeNotice(EngineeringContactID)).catch((error: unknown) =>
        Utils.showErrorTips(error, pagePath(), LINES[type].notice))
    },
    async chooseOrder() {
      const { EngineeringContactID } = values.record
      if (!EngineeringContactID) return
      const order = await choose<SynergyCommand>('synergyCommandList', { EngineeringContactID }, 's_s_d')
      if (!order) return
      const { SynergyCommandID, SynergyCommandName, PartyBID: PartyBOrgID, PartyBName } = order
      Object.assign(values.record, { SynergyCommandID, SynergyCommandName, PartyBOrgID, PartyBName })
    },
    async editBill() {
      NativeUtil.session('ItemList', [values.record.bill, values.record.removedBill] satisfies BillPair)
      const answer = await choose<BillPair>('completeItemList', { Edit: String(values.isEdit) }, 's_c_i')
      if (answer) Object.assign(values.record, { bill: answer[0], removedBill: answer[1] })
    },
  }
}

/** That the work of a change has been done, with its bill, from the first word to the agreed price. */
export function useCompletionForm(type: ChangeType) {
  const { ID, parent } = useQuery({ ID: 'text', parent: 'text' })
  const roles = ref<FormNode[]>([])
  const rules = ref<string[]>([])
  const hasRoles = () => roles.value.length > 0
  let categories: readonly ParameterSettingExt[] = []

  async function readSettings() {
    if (type === 1) roles.value = await confirmerRoles('现场签证-完工确认单')
    rules.value = await GetParameter<string[]>({ ParameterID: SETTINGS.RULES })
    categories = await attachmentCategories(COMPLETION_PAGES[type].itemName)
  }

  const form: DocumentForm<CompletionDraft> = useDocumentForm({
    free: true,
    record: emptyCompletion(type),
    isStored: Boolean(ID),
    line: LINES[type].save,
    async start() {
      await readSettings().catch(failedAt(LINES[type].start))
      if (ID) return stored(type, ID, roles.value, categories).catch(failedAt(LINES[type].record))
      return {
        record: { ...emptyCompletion(type), ...projectOf() }, nodes: newRoute(roles.value, type === 1 ? ROUTE : undefined),
        groups: groupFiles(categories, []),
      }
    },
    checks: completionChecks(type),
    agree: () => isMeant(type, form.values),
    send: (values, post) => send(type, ID, values, post),
    done() {
      if (type === 1) rememberRoute(ROUTE, form.values.nodes)
      const list = type === 1 ? parent : 'designChangesIndex'
      if (list) NativeUtil.triggerIn(list, EventUtil.ENUMS.REFRESH_LIST)
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    },
    texts: { sent: ID ? '更新成功' : '上传成功', failed: () => undefined },
  })
  const { values } = form

  return {
    form, rules, hasRoles, isStored: Boolean(ID), choices: choicesOf(type, values, () => categories),
    approvers: useApprovers(values, {
      unit: () => ({ ProjectID: (type === 1 ? values.record : projectOf()).ProID ?? '', OrgID: values.record.PartyBOrgID }),
      noUnit: '请先选择联系单', hasRoles,
    }),
  }
}
