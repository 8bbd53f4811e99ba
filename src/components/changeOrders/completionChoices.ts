import { shell } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import {
  type DocumentValues,
  groupFilesByCategoryName,
  toDocumentPhoto,
  projectOfDocument,
} from '@/components/approval'
import { choose } from '@/components/choose'
import { delaySubmitUntil } from '@/components/form/arriving'
import { NativeUtil } from '@/native'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  type ChangeNotice,
  type ChangeType,
  GetEngineeringContactModel,
  type SynergyCommand,
  SynergyCommandGetSynergyCommandList,
} from '@/services/changeOrders'
import type { ParameterSettingExt } from '@/services/dictionaries'
import type { EditedBillLines } from './bill'
import { type CompletionDraft, ORDER_ALREADY_USED_TEXT } from './completionValues'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import { SYNERGY_COMMAND_STATUS } from '@/services/changeOrders/records'

/** The choosers of the completion form: for the notice, the order and the bill. */
export function createChangeCompletionChoosers(
  type: ChangeType,
  values: DocumentValues<CompletionDraft>,
  categories: () => readonly ParameterSettingExt[],
) {
  const { lines, takesNewestOrder } = CHANGE_TYPE_SETTINGS[type].completion
  /** The id of the notice that the user chose last. Responses about earlier choices are ignored. */
  let newest = ''
  /** The id of the last notice whose data have been filled in completely. */
  let taken = ''
  /** Addresses of the files that were copied from the notice. */
  let givenFiles = new Set<string>()

  async function takeOrder(EngineeringContactID: string) {
    const [order] =
      (await SynergyCommandGetSynergyCommandList({
        EngineeringContactID,
        OrderBy: 'CreateTime DESC',
        Status: SYNERGY_COMMAND_STATUS.ISSUED,
      })) ?? []
    if (!order || newest !== EngineeringContactID) return
    values.record.isOrderFree = order.IsSubmitComplete
    if (!order.IsSubmitComplete) shell.toast(ORDER_ALREADY_USED_TEXT)
    Object.assign(values.record, {
      PartyBOrgID: order.PartyBID,
      PartyBName: order.ConstructionUnit,
      SynergyCommandID: order.SynergyCommandID,
      SynergyCommandName: order.SynergyCommandName,
    })
  }

  async function takeNotice(EngineeringContactID: string) {
    const { Contact, CommonInfos: infos } = await GetEngineeringContactModel(EngineeringContactID)
    if (newest !== EngineeringContactID) return
    taken = ''
    Object.assign(values.record, {
      EngineeringContactID,
      ChangeName: Contact.ChangeName,
      ChangeDesciption: Contact.PositionDesciption,
      PartyBOrgID: '',
      PartyBName: '',
      SynergyCommandID: '',
      SynergyCommandName: '',
    })
    if (takesNewestOrder) await takeOrder(EngineeringContactID)
    if (newest !== EngineeringContactID) return
    const photos = (infos?.ImageList ?? []).map((image) => ({
      ...toDocumentPhoto(image),
      ID: undefined,
      isFileUrl: true,
    }))
    const files = (infos?.FileItemList ?? []).map((file) => ({ ...file, ID: undefined }))
    // The user's own photos and files stay when he chooses another notice.
    const ownFiles = values.groups.flatMap(({ list }) => list ?? []).filter(({ FileUrl }) => !givenFiles.has(FileUrl))
    values.photos = [...photos, ...values.photos.filter(({ isFileUrl }) => !isFileUrl)]
    values.groups = groupFilesByCategoryName(categories(), [...files, ...ownFiles])
    givenFiles = new Set(files.map(({ FileUrl }) => FileUrl))
    taken = EngineeringContactID
  }

  return {
    async chooseNotice() {
      const ProjectID = projectOfDocument(values.record).ProID ?? ''
      const notice = await choose<ChangeNotice>('selectProjectContact', { ProjectID, ChangeType: type }, 's_c_d')
      if (!notice?.EngineeringContactID) return
      newest = notice.EngineeringContactID
      if (newest === taken) return
      const taking = runWithWaitingLayer(() => takeNotice(notice.EngineeringContactID!))
      await delaySubmitUntil(taking).catch((error: unknown) => showAndLogFailure(error, lines.notice))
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
      NativeUtil.session('ItemList', [values.record.bill, values.record.removedBill] satisfies EditedBillLines)
      const answer = await choose<EditedBillLines>('completeItemList', { Edit: String(values.isEdit) }, 's_c_i')
      if (answer) Object.assign(values.record, { bill: answer[0], removedBill: answer[1] })
    },
  }
}
