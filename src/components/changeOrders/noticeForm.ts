import { ref, watch } from 'vue'
import {
  taxCategoryText,
  dayTextOrNull,
  type DocumentValues,
  groupFilesByCategoryId,
  formValuesOfDocument,
  initialApprovers,
  projectOfDocument,
  taxLinesToSend,
  createFormSettingReader,
  useTaxLineEditor,
  createWorkFlowModel,
} from '@/components/approval'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { type ChangeNotice, type ChangeType, GetEngineeringContactModel } from '@/services/changeOrders'
import { readAttachmentCategories, GetListByOrgType, type ParameterChoice, type TaxCategory } from '@/services/workflow'
import { isFalseFlag } from '@/utils/flags'
import { dayAsServerTime } from './days'
import { CHANGE_TYPE_SETTINGS } from './kinds'
import { createChangeNoticeChoosers, readContractFirm } from './noticeChoices'
import { type ChangeNoticeFormSettings, useChangeNoticeFormSettings } from './noticeSettings'
import { emptyChangeNotice, needsCompletionDate, changeNoticeFormChecks } from './noticeValues'
import { changeOrderDocumentFields, updateReopenedDraft, useChangeOrderForm } from './orderForm'

type Values = DocumentValues<ChangeNotice>

const NO_COMPLETION_RULE = 2

function givenCategory(type: ChangeType, categories: readonly ParameterChoice[]) {
  const { category: given } = CHANGE_TYPE_SETTINGS[type].notice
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
  return [...new Map(categories.map((category) => [taxCategoryText(category), category])).values()]
}

async function stored(
  type: ChangeType,
  ID: string,
  settings: ChangeNoticeFormSettings,
): Promise<Partial<Values> & Pick<Values, 'record'>> {
  const { itemName, hasOneContract, asksForCompletion } = CHANGE_TYPE_SETTINGS[type].notice
  const { Contact, CommonInfos: infos, TaxDetailList } = await GetEngineeringContactModel(ID)
  const document = formValuesOfDocument(infos, Contact.Status ?? 0, await readAttachmentCategories(itemName))
  const { nodes, DeclarationTime } = updateReopenedDraft(type, document, settings.roles.value, Contact.DeclarationTime)
  return {
    ...document,
    nodes,
    taxLines: TaxDetailList ?? [],
    record: {
      ...Contact,
      // Adds the category that a draft lacks if it was begun without the settings: for a site visa the user can't
      // choose one.
      ...(!Contact.ChangeCategoryID && givenCategory(type, settings.categories.value)),
      DeclarationTime,
      PlanCompleteDate: dayTextOrNull(Contact.PlanCompleteDate),
      ...(!asksForCompletion && { PlanStartDate: dayTextOrNull(Contact.PlanStartDate) }),
      // Reads the firm again if it is missing: the request may have failed before, and the contract can't be chosen
      // again.
      ...(hasOneContract &&
        Contact.IncContractID &&
        !Contact.PartyBID &&
        (await readContractFirm(Contact.IncContractID))),
    },
  }
}

const sentDays = (type: ChangeType, record: ChangeNotice) => ({
  ...(!CHANGE_TYPE_SETTINGS[type].notice.asksForCompletion && { PlanStartDate: dayAsServerTime(record.PlanStartDate) }),
  PlanCompleteDate: needsCompletionDate(type, record)
    ? dayAsServerTime(record.PlanCompleteDate)
    : record.PlanCompleteDate,
})

/** The form of a notice, which announces a site visa or a design change. */
export function useChangeNoticeForm(type: ChangeType) {
  const { ID } = useQuery({ ID: 'text' })
  const setting = createFormSettingReader(ID)
  const settings = useChangeNoticeFormSettings(type)
  const { roles, hasTaxes, rules, categories, taxCategories } = settings
  const { route, itemName, namesFiles: hasFileNames } = CHANGE_TYPE_SETTINGS[type].notice
  /** True if the notice was saved with a contract: the user can't choose another. */
  const isContractFixed = ref(false)

  const order = useChangeOrderForm<ChangeNotice>(type, {
    id: ID,
    route,
    roles,
    partyB: ({ PartyBID }) => PartyBID,
    record: emptyChangeNotice(type),
    async loadRecord() {
      await settings.read(setting)
      if (ID) {
        const document = await stored(type, ID, settings)
        taxCategories.value = await categoriesOf(document.record)
        isContractFixed.value = Boolean(document.record.IncContractID)
        return document
      }
      return {
        record: { ...emptyChangeNotice(type), ...projectOfDocument(), ...givenCategory(type, categories.value) },
        groups: groupFilesByCategoryId(await setting(readAttachmentCategories(itemName), []), []),
        nodes: initialApprovers(roles.value, route),
      }
    },
    checks: changeNoticeFormChecks(type, () => hasTaxes.value),
    async send(values, post) {
      const WorkFlowModel = await createWorkFlowModel(values, {
        hasRoles: CHANGE_TYPE_SETTINGS[type].hasRoles,
        hasFileNames,
      })
      await post(ID ? 'UpdateInfoEngineeringContact' : 'CreateEngineeringContact', {
        EngineeringContactModel: {
          ...values.record,
          ...sentDays(type, values.record),
          ...changeOrderDocumentFields(values, WorkFlowModel),
        },
        TaxDetailList: taxLinesToSend(values),
        WorkFlowModel,
      })
    },
  })
  const { values } = order.form
  const taxes = useTaxLineEditor(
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

  return {
    ...order,
    isContractFixed,
    settings,
    taxes,
    choices: createChangeNoticeChoosers(type, values, settings, taxes),
  }
}
