import { ref, watch } from 'vue'
import {
  categoryText,
  dayOf,
  type DocumentValues,
  groupFiles,
  loadedDocument,
  newRoute,
  projectOf,
  sentTaxLines,
  settingFor,
  useTaxLines,
  workFlowModelOf,
} from '@/components/approval'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { type ChangeNotice, type ChangeType, GetEngineeringContactModel } from '@/services/changeOrders'
import { readAttachmentCategories, GetListByOrgType, type ParameterChoice, type TaxCategory } from '@/services/workflow'
import { isFalseFlag } from '@/utils/flags'
import { sentDay } from './days'
import { KINDS } from './kinds'
import { noticeChoices, partyOf } from './noticeChoices'
import { type NoticeSettings, useNoticeSettings } from './noticeSettings'
import { emptyNotice, isPlanned, noticeChecks } from './noticeValues'
import { documentFields, reopened, useOrderForm } from './orderForm'

type Values = DocumentValues<ChangeNotice>

const NO_COMPLETION_RULE = 2

function givenCategory(type: ChangeType, categories: readonly ParameterChoice[]) {
  const { category: given } = KINDS[type].notice
  const category = given && categories.find(({ name }) => name === given)
  return category && { ChangeCategoryID: String(category.id), ChangeCategoryName: category.name }
}

async function categoriesOf({ ProID, IncContractID, ContractName }: ChangeNotice): Promise<TaxCategory[]> {
  const own = (IncContractID ?? '').split(',')
  // Searches by name only for a single contract: with several, `ContractName` joins all their names.
  const contracts = await GetListByOrgType({
    ProjectID: ProID ?? '',
    ...(own.length === 1 && ContractName && { ContractName }),
  })
  const categories = contracts
    .filter((contract) => own.includes(contract.IncContractID))
    .flatMap((contract) => contract.TaxDetailList ?? [])
  // Several contracts may have the same category: it is offered only once.
  return [...new Map(categories.map((category) => [categoryText(category), category])).values()]
}

async function stored(
  type: ChangeType,
  ID: string,
  settings: NoticeSettings,
): Promise<Partial<Values> & Pick<Values, 'record'>> {
  const { itemName, hasOneContract, asksForCompletion } = KINDS[type].notice
  const { Contact, CommonInfos: infos, TaxDetailList } = await GetEngineeringContactModel(ID)
  const document = loadedDocument(infos, Contact.Status ?? 0, await readAttachmentCategories(itemName))
  const { nodes, DeclarationTime } = reopened(type, document, settings.roles.value, Contact.DeclarationTime)
  return {
    ...document,
    nodes,
    taxLines: TaxDetailList ?? [],
    record: {
      ...Contact,
      DeclarationTime,
      PlanCompleteDate: dayOf(Contact.PlanCompleteDate),
      ...(!asksForCompletion && { PlanStartDate: dayOf(Contact.PlanStartDate) }),
      // Reads the firm again if it is missing: the request may have failed before, and the contract can't be chosen
      // again.
      ...(hasOneContract && Contact.IncContractID && !Contact.PartyBID && (await partyOf(Contact.IncContractID))),
    },
  }
}

const sentDays = (type: ChangeType, record: ChangeNotice) => ({
  ...(!KINDS[type].notice.asksForCompletion && { PlanStartDate: sentDay(record.PlanStartDate) }),
  PlanCompleteDate: isPlanned(type, record) ? sentDay(record.PlanCompleteDate) : record.PlanCompleteDate,
})

/** The form of a notice, which announces a site visa or a design change. */
export function useNoticeForm(type: ChangeType) {
  const { ID } = useQuery({ ID: 'text' })
  const setting = settingFor(ID)
  const settings = useNoticeSettings(type)
  const { roles, hasTaxes, rules, categories, taxCategories } = settings
  const { route, itemName, namesFiles: hasFileNames } = KINDS[type].notice
  /** A stored contract can't be changed. A draft may have been saved without one. */
  const isContractFixed = ref(false)

  const order = useOrderForm<ChangeNotice>(type, {
    id: ID,
    route,
    roles,
    partyB: ({ PartyBID }) => PartyBID,
    record: emptyNotice(type),
    async start() {
      await settings.read(setting)
      if (ID) {
        const document = await stored(type, ID, settings)
        taxCategories.value = await categoriesOf(document.record)
        isContractFixed.value = Boolean(document.record.IncContractID)
        return document
      }
      return {
        record: { ...emptyNotice(type), ...projectOf(), ...givenCategory(type, categories.value) },
        groups: groupFiles(await setting(readAttachmentCategories(itemName), []), []),
        nodes: newRoute(roles.value, route),
      }
    },
    checks: noticeChecks(type, () => hasTaxes.value),
    async send(values, post) {
      const WorkFlowModel = await workFlowModelOf(values, { hasRoles: KINDS[type].hasRoles, hasFileNames })
      await post(ID ? 'UpdateInfoEngineeringContact' : 'CreateEngineeringContact', {
        EngineeringContactModel: {
          ...values.record,
          ...sentDays(type, values.record),
          ...documentFields(values, WorkFlowModel),
        },
        TaxDetailList: sentTaxLines(values),
        WorkFlowModel,
      })
    },
  })
  const { values } = order.form
  const taxes = useTaxLines(
    values,
    () => values.record.DeclaredAmount,
    () => taxCategories.value,
    type,
  )

  watch(
    () => values.record.IsNeedCompleteConfirm,
    (isNeeded) => {
      const text = rules.value[NO_COMPLETION_RULE]
      if (isFalseFlag(isNeeded) && text) void NativeUI.showDialog('提示', text)
    },
  )

  return { ...order, isContractFixed, settings, taxes, choices: noticeChoices(type, values, settings, taxes) }
}
