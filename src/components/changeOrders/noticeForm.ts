import { watch } from 'vue'
import { EventUtil } from '@/app/events'
import {
  dayOf, type DocumentValues, groupFiles, initiator, loadedDocument, newRoute, pictureOf, projectOf, rememberRoute,
  routeWithRoles, sentTaxLines, today, useApprovers, useDocumentForm, useTaxLines, workFlowModelOf,
} from '@/components/approval'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { type ChangeNotice, type ChangeType, GetEngineeringContactModel } from '@/services/changeOrders'
import { attachmentCategories, GetListByOrgType, type ParameterChoice } from '@/services/workflow'
import { sentDay } from './days'
import { NOTICE_PAGES } from './kinds'
import { noticeChoices } from './noticeChoices'
import { type NoticeSettings, useNoticeSettings } from './noticeSettings'
import { emptyNotice, noticeChecks } from './noticeValues'

type Values = DocumentValues<ChangeNotice>

const SITE_VISA = '现场签证'
const NO_COMPLETION_RULE = 2
/** Under this name the confirmers of the last notice are remembered. */
const ROUTE = 'engineeringContact'

/** On a site visa the category is given. */
function givenCategory(type: ChangeType, categories: readonly ParameterChoice[]) {
  const category = type === 1 && categories.find(({ name }) => name === SITE_VISA)
  return category && { ChangeCategoryID: String(category.id), ChangeCategoryName: category.name }
}

async function stored(type: ChangeType, ID: string, settings: NoticeSettings): Promise<Partial<Values>> {
  const { Contact, CommonInfos: infos, TaxDetailList } = await GetEngineeringContactModel(ID)
  const own = (Contact.IncContractID ?? '').split(',')
  // Several stand under one joined name, by which none is found.
  const contracts = await GetListByOrgType(
    { ProjectID: Contact.ProID ?? '', ...(own.length === 1 && Contact.ContractName && { ContractName: Contact.ContractName }) })
  settings.taxCategories.value = contracts.filter(({ IncContractID }) => own.includes(IncContractID))
    .flatMap((contract) => contract.TaxDetailList)
  const document = loadedDocument(infos, Contact.Status ?? 0, await attachmentCategories(NOTICE_PAGES[type].itemName))
  const roles = settings.roles.value
  return {
    ...document, taxLines: TaxDetailList ?? [],
    nodes: document.isEdit || !roles.length ? document.nodes : routeWithRoles(initiator(), roles, document.nodes),
    record: {
      ...Contact, PlanCompleteDate: dayOf(Contact.PlanCompleteDate),
      ...(type === 1 && { PlanStartDate: dayOf(Contact.PlanStartDate) }),
      DeclarationTime: type === 1 && !document.isEdit ? today() : Contact.DeclarationTime,
    },
  }
}

function bodyOf(type: ChangeType, { record, wanted: Status, copied }: Values) {
  return {
    ...record, Status,
    ...(type === 1
      ? { PlanStartDate: sentDay(record.PlanStartDate), ...(Status === 2 && { SealStatus: 1 }) } : projectOf()),
    PlanCompleteDate: type === 1 || record.IsNeedCompleteConfirm === 1
      ? sentDay(record.PlanCompleteDate) : record.PlanCompleteDate,
    workFlowAccountNameIds: copied.map(({ AccountID }) => AccountID).join(),
    workFlowAccountNameStr: copied.map(({ AccountName }) => AccountName).join(),
  }
}

/** A change on site, or of the design, from its first word to its approval. */
export function useNoticeForm(type: ChangeType) {
  const { ID, parent } = useQuery({ ID: 'text', parent: 'text' })
  const settings = useNoticeSettings(type)
  const { roles, hasTaxes, rules, categories, taxCategories } = settings
  const hasRoles = () => roles.value.length > 0

  const form = useDocumentForm<ChangeNotice>({
    free: true,
    record: emptyNotice(type),
    isStored: Boolean(ID),
    async start() {
      await settings.read()
      if (ID) return stored(type, ID, settings)
      return {
        record: { ...emptyNotice(type), ...projectOf(), ...givenCategory(type, categories.value) },
        groups: groupFiles(await attachmentCategories(NOTICE_PAGES[type].itemName), []),
        nodes: newRoute(roles.value, type === 1 ? ROUTE : undefined),
      }
    },
    checks: noticeChecks(type, () => hasTaxes.value),
    async send(values, post) {
      const WorkFlowModel = await workFlowModelOf(values, { hasRoles: type === 1, hasFileNames: type === 1 })
      await post(ID ? 'UpdateInfoEngineeringContact' : 'CreateEngineeringContact', {
        EngineeringContactModel: { ...bodyOf(type, values), ...pictureOf(WorkFlowModel) },
        TaxDetailList: sentTaxLines(values), WorkFlowModel,
      })
    },
    done() {
      if (type === 1) rememberRoute(ROUTE, form.values.nodes)
      const list = type === 1 ? parent : 'designChangesIndex'
      if (list) NativeUtil.triggerIn(list, EventUtil.ENUMS.REFRESH_LIST)
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    },
    texts: { sent: ID ? '更新成功' : '上传成功', failed: () => undefined },
  })
  const { values } = form
  const taxes = useTaxLines(values, () => values.record.DeclaredAmount, () => taxCategories.value, type)

  watch(() => values.record.IsNeedCompleteConfirm, (isNeeded) => {
    const text = rules.value[NO_COMPLETION_RULE]
    if (isNeeded === 0 && text) void NativeUI.showDialog('提示', text)
  })

  return {
    form, settings, taxes, hasRoles, isStored: Boolean(ID), choices: noticeChoices(type, values, settings, taxes),
    approvers: useApprovers(values, {
      unit: () => ({ ProjectID: (type === 1 ? values.record : projectOf()).ProID ?? '', OrgID: values.record.PartyBID }),
      hasRoles,
    }),
  }
}
