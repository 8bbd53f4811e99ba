import { computed, ref, toRaw } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { pagePath } from '@/app/pagePath'
import { refusalOf } from '@/app/request'
import {
  readApproverRoles,
  type DocumentForm,
  type DocumentValues,
  type Approver,
  groupFilesByCategoryId,
  currentUserAsApprover,
  formValuesOfDocument,
  approverCheck,
  createRequiredAttachmentsCheck,
  createPersonForEachRoleCheck,
  createNonZeroFieldCheck,
  initialApprovers,
  rememberApprovers,
  approversForRoles,
  useApproverEditor,
  useApprovalDocumentForm,
  checkOnlyWhenSubmitted,
} from '@/components/approval'
import { choose } from '@/components/choose'
import { useReturnResult } from '@/components/chooser'
import type { FormCheck } from '@/components/form'
import { useLeaveGuard } from '@/components/leaving'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import type { IncContract } from '@/services/contracts'
import { PILE_STATUS } from '@/services/pileFoundation'
import { GetPilingApplyCurrentResponse, type PilingApplyModel } from '@/services/pilingApply'
import { currentProject } from '@/services/projects'
import {
  readAttachmentCategories,
  APPROVAL_DOCUMENT_STATUS,
  readApprovalFormExplanations,
  WorkFlowGetCommonInfos,
} from '@/services/workflow'
import { dayText, formatDate, timeText } from '@/utils'
import { preparePileDeclarationBody } from './body'
import { PILE_DECLARATION_ITEM_NAME } from './declaration'
import { groupDeclaredPilesLater, type PileGroup } from './groups'
import { useDeclaredPiles } from './piles'

type Values = DocumentValues<PilingApplyModel>

/** The name under which the phone remembers the approvers of the last declaration. */
const ROUTE_NAME = 'PilingApply'
const EDIT = '/pilingApplyEdit'
const TIME = 'yyyy-MM-dd hh:mm:ss'
const now = () => formatDate(new Date(), TIME)

const emptyDeclaration = (): PilingApplyModel => {
  const { ProID: ProjectID = '', ProName: ProjectName = '' } = currentProject() ?? {}
  return {
    ProjectID,
    ProjectName,
    IncContractID: null,
    ContractName: null,
    PartyBID: null,
    PartyBName: null,
    JobStartDate: null,
    JobEndDate: null,
    IsLast: 0,
    ApplyTime: now(),
    Remark: null,
    Status: APPROVAL_DOCUMENT_STATUS.DRAFT,
    HeadImgUrl: null,
  }
}

const needs = createNonZeroFieldCheck<PilingApplyModel>

/** The checks of the form. The message of the first one that fails is shown. */
const checksOf = (groups: () => readonly PileGroup[], hasRoles: () => boolean): FormCheck<Values>[] => [
  [
    ({ requestedStatus }) =>
      requestedStatus !== APPROVAL_DOCUMENT_STATUS.DRAFT ||
      groups().some(({ list }) => list.some(({ extendObj }) => extendObj)),
    '至少完成一项待编辑数据',
  ],
  needs('IncContractID', '请选择合同'),
  needs('PartyBID', '该合同下未查询到乙方单位信息', 'IncContractID'),
  needs('JobStartDate', '请选择施工开始日期'),
  needs('JobEndDate', '请选择施工结束日期'),
  checkOnlyWhenSubmitted(() => groups().some(({ list }) => list.length), '请添加桩基验收记录'),
  checkOnlyWhenSubmitted(
    () => groups().every(({ list }) => list.every(({ extendObj }) => extendObj)),
    '请完善待编辑项',
  ),
  createPersonForEachRoleCheck(hasRoles),
  approverCheck,
  createRequiredAttachmentsCheck('请上传必传附件'),
]

const reasonOr = (text: string) => (error: unknown) => refusalOf(error)?.Msg || text

/** Reads the categories of attachments. After a failure returns none, so that the user can still declare piles. */
const categoriesOrNone = () =>
  readAttachmentCategories(PILE_DECLARATION_ITEM_NAME).catch((error: unknown) => {
    logFailure(error)
    return []
  })

/** The form for a declaration of piles: a new one, a draft, or one that was submitted before. */
export function usePileDeclarationForm() {
  const { ID } = useQuery({ ID: 'text' })
  const isEditPage = pagePath() === EDIT
  const roles = ref<Awaited<ReturnType<typeof readApproverRoles>>>([])
  const rules = ref<string[]>([])
  const hasRoles = () => roles.value.length > 0
  const answer = useReturnResult()
  let areRolesKnown = false

  const draftRoute = (nodes: readonly Approver[]) =>
    hasRoles()
      ? approversForRoles(currentUserAsApprover(), roles.value, nodes)
      : [currentUserAsApprover(), ...nodes.slice(1)]

  async function stored(): Promise<Partial<Values>> {
    const PilingAcceptanceStatus = isEditPage ? PILE_STATUS.DECLARED : PILE_STATUS.UNDECLARED
    const response = await GetPilingApplyCurrentResponse({ PilingApplyID: ID, PilingAcceptanceStatus })
    const record = response.PilingApplyModel!
    const categories = await readAttachmentCategories(PILE_DECLARATION_ITEM_NAME)
    const document = formValuesOfDocument(await WorkFlowGetCommonInfos(ID), record.Status, categories)
    const isEdit = document.isEdit || isEditPage
    piles.groups.value = await groupDeclaredPilesLater(response)
    return {
      ...document,
      isEdit,
      nodes: isEdit ? document.nodes : draftRoute(document.nodes),
      record: {
        ...record,
        JobStartDate: dayText(record.JobStartDate),
        JobEndDate: dayText(record.JobEndDate),
        ApplyTime: isEdit ? timeText(record.ApplyTime, TIME) : now(),
      },
    }
  }

  const isDraft = (): boolean => form.values.requestedStatus === APPROVAL_DOCUMENT_STATUS.DRAFT
  const form: DocumentForm<PilingApplyModel> = useApprovalDocumentForm<PilingApplyModel>({
    record: emptyDeclaration(),
    // Shows no toast if the approvers' roles couldn't be read: the page shows a failure in place of the form.
    loadFailure: (error) => (areRolesKnown ? reasonOr('获取失败')(error) : undefined),
    async loadRecord() {
      roles.value = await readApproverRoles('桩基记录申报')
      areRolesKnown = true
      void readApprovalFormExplanations().then(
        (texts) => {
          rules.value = texts
        },
        () => shell.toast('获取参数设置失败'),
      )
      return ID
        ? stored()
        : {
            nodes: initialApprovers(roles.value, ROUTE_NAME),
            groups: groupFilesByCategoryId(await categoriesOrNone(), []),
          }
    },
    checks: checksOf(() => piles.groups.value, hasRoles),
    send: async (values, post) => {
      // Reads the piles without Vue's reactivity, which would be slow with thousands of values.
      const body = await preparePileDeclarationBody(values, toRaw(piles.groups.value), values.requestedStatus)
      return post(ID ? 'PilingApplyUpdate' : 'PilingApplyCreate', body)
    },
    done() {
      rememberApprovers(ROUTE_NAME, form.values.nodes, form.values.record.ProjectID)
      answer(undefined)
    },
    texts: {
      get sent() {
        return isDraft() ? '保存成功' : '提交成功'
      },
      failed: reasonOr('提交失败'),
      offline: '提交失败',
    },
  })
  const { values } = form
  const piles = useDeclaredPiles(values)
  // Asks about changed piles: the form doesn't notice them, since they aren't in its values.
  useLeaveGuard({ hasWork: piles.hasChanged })

  return {
    form,
    rules,
    piles,
    hasRoles: computed(hasRoles),
    ID,
    approvers: useApproverEditor(values, {
      projectAndFirm: () => ({ ProjectID: values.record.ProjectID, OrgID: values.record.PartyBID }),
      hasRoles,
      events: { confirmer: '_p_a_s_w_n_p_', copied: '_p_a_s_c_p_' },
    }),
    /**
     * Saves a draft. A declaration that was submitted before can't be saved as a draft: it's submitted again instead.
     */
    keep: () => (values.isEdit ? form.submit() : form.saveServerDraft()),
    async chooseContract() {
      const contract = await choose<IncContract>('selectContractList', { HavePilingImg: true }, '_p_a_s_c_')
      if (!contract) return
      const { IncContractID, ContractName, PartyBID, PartyBName } = contract
      Object.assign(values.record, { IncContractID, ContractName, PartyBID, PartyBName })
      await piles.gather()
    },
    async setDay(field: 'JobStartDate' | 'JobEndDate', day: string) {
      values.record[field] = day
      await piles.gather()
    },
    async askIsLast() {
      const chosen = await NativeUI.showList(
        [
          { name: '是', value: 1 },
          { name: '否', value: 0 },
        ],
        'name',
      )
      if (chosen) values.record.IsLast = chosen.value
    },
  }
}
