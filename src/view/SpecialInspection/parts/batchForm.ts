import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { signedInUser, type UserInfo } from '@/app/permissions'
import { choosePeople } from '@/components/choosePeople'
import { returnResultTo } from '@/components/chooser'
import { newSaveLocalTime, useForm } from '@/components/form'
import type { NewestRecordOptions } from '@/components/form/newest'
import { choosePeopleForFields, choosePersonForFields, peopleToTexts, peopleFromTexts } from '@/components/recordForm'
import { worksForOwner } from '@/config/organisations'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { runUntilDismissed } from '@/native/waiting'
import { useQuery } from '@/router/query'
import { lastEditorAndTime } from '@/services/edits'
import { currentProject } from '@/services/projects'
import {
  storeInspectionBatch,
  type InspectionBatchFields,
  CreateInspectionBatch,
  downloadInspectionBatches,
  GetInspectionTemplate,
  type InspectionTemplate,
  readStoredInspectionBatch,
  UpdateInspectionBatch,
  updateStoredInspectionBatch,
} from '@/services/specialInspection'
import { UNANSWERED_FORM_EVENT_DATA } from '@/sync/storedLists'
import { dayText, formatDate, todayText } from '@/utils'

/** The event by which the people pickers return the chosen people. */
const childPageCallEvent = '_people_submit'
/** In ms. The form closes this long after the page of the new batch was opened, when that page hides it. */
const CLOSE_DELAY = 500

const emptyValues = {
  ProID: '',
  ProName: '',
  InspectionBatchID: '',
  InspectionBatchName: '',
  ContractRangeID: null as string | null,
  ContractRangeName: null as string | null,
  PrincipalID: '',
  PrincipalName: '',
  SupervisorID: '',
  SupervisorName: '',
  PersonLiableID: '',
  PersonLiableName: '',
  InspectionTemplateID: '',
  InspectionTemplateName: '',
  ScoringType: '' as number | '',
  IsOpenScore: false,
  CheckType: 3,
  CcAccountStr: '',
  CcAccountNameStr: '',
  /** "yyyy-MM-dd" */
  PlanDate: '',
  Note: '',
}

type BatchValues = typeof emptyValues

/** The level of the user's inspections: 1 for the group's own people, 2 for those of a region, 3 for all others. */
function checkTypeOf(user: UserInfo): number {
  const { id, parentid, TopOrgID } = user.OrgModel
  if (!worksForOwner(user)) return 3
  return id === TopOrgID ? 1 : parentid === TopOrgID ? 2 : 3
}

function newBatch(): Partial<BatchValues> {
  const user = signedInUser()
  return {
    PlanDate: todayText(),
    ...(user && { PrincipalID: user.ID, PrincipalName: user.UserName, CheckType: checkTypeOf(user) }),
  }
}

/** Reads the values of the form from the stored batch. Empty fields get the form's default instead of null. */
async function storedValues(InspectionBatchID: string): Promise<Partial<BatchValues>> {
  const batch = await readStoredInspectionBatch(InspectionBatchID)
  if (!batch) throw new Error(`no batch ${InspectionBatchID}`)
  const fields = Object.keys(emptyValues) as (keyof BatchValues)[]
  const values = Object.fromEntries(fields.map((field) => [field, batch[field] ?? emptyValues[field]]))
  return { ...values, PlanDate: dayText(batch.PlanDate) }
}

/** Reads the batch anew from the server, so that the form can merge the user's changes into it. */
function newestOf(InspectionBatchID: string): NewestRecordOptions<BatchValues> {
  let editor = {}
  return {
    async read() {
      await downloadInspectionBatches()
      const batch = await readStoredInspectionBatch(InspectionBatchID)
      editor = lastEditorAndTime(batch ?? {})
      // Merges nothing if a colleague has closed the batch: the server refuses the changes and tells the user.
      return batch ? storedValues(InspectionBatchID) : {}
    },
    lastEditor: () => editor,
  }
}

/** The fields that are sent. A new batch is sent without a section (`ContractRange…`). */
function batchFields(values: BatchValues): InspectionBatchFields {
  const project = currentProject()
  const day = values.PlanDate || todayText()
  return {
    ...values,
    ProID: values.ProID || (project?.ProID ?? ''),
    ProName: values.ProName || (project?.ProName ?? ''),
    PlanDate: `${day.replaceAll('-', '/')} 00:00:00`,
    ...(!values.InspectionBatchID && { ContractRangeID: undefined, ContractRangeName: undefined }),
  }
}

function useChoices(values: BatchValues) {
  const project = currentProject()
  const early = loadTemplates()
  const wish = { event: childPageCallEvent, online: true }

  /** Loads the templates again if none came when the form opened, for example without a network. */
  const templates = async () => {
    const offered = await early
    return offered.length ? offered : loadTemplates()
  }

  return {
    async chooseTemplate() {
      const offered = await runUntilDismissed(templates)
      if (!offered) return
      if (!offered.length) return shell.toast('无模板信息!')
      const template = await NativeUI.showList(offered, 'TemplateName')
      // Choosing the same template again keeps the batch's name: a new name would have today's date.
      if (!template || template.InspectionTemplateID === values.InspectionTemplateID) return
      const { InspectionTemplateID, TemplateName, ScoringType, IsOpenScore } = template
      Object.assign(values, {
        InspectionTemplateID,
        InspectionTemplateName: TemplateName,
        ScoringType,
        IsOpenScore,
        InspectionBatchName: formatDate(new Date(), 'yyyy年MM月dd日') + TemplateName,
      })
    },
    chooseManager: () =>
      choosePersonForFields(values, 'PersonLiable', {
        ...wish,
        title: '选择项目经理',
        checkerValue: values.PersonLiableID,
        searchStr: [{ OrgID: project?.OrgID ?? '' }, values.CheckType === 3 ? { ProID: project?.ProID } : null],
      }),
    async chooseInspectors() {
      const chosen = peopleFromTexts(values.PrincipalID, values.PrincipalName)
      const people = await choosePeople({ ...wish, title: '选择检查人', chosen })
      if (people) [values.PrincipalID, values.PrincipalName] = peopleToTexts(people)
    },
    chooseCopied: () => choosePeopleForFields(values, 'Cc', { ...wish, title: '选择抄送人员' }),
  }
}

async function loadTemplates(): Promise<InspectionTemplate[]> {
  const project = currentProject()
  try {
    const answer = await GetInspectionTemplate({
      PageNumber: 1,
      PageSize: 10_000,
      PostContent: {
        IsOpenScore: false,
        IsDeleted: false,
        RegionOrgIDList: [project?.TopOrgID, project?.RegionOrgID],
        ProjectOrgID: project?.OrgID,
        OrderBy: 'CreateTime DESC',
      },
    })
    return answer?.Items ?? []
  } catch (error) {
    shell.toast('获取巡检模板列表失败')
    logFailure(error)
    return []
  }
}

/** The form for a new batch of the current project, or for changes to an existing batch. */
export function useInspectionBatchForm() {
  const { InspectionBatchID, path, call } = useQuery({ InspectionBatchID: 'text', path: 'text', call: 'text' })
  const saveLocalTime = newSaveLocalTime()
  let created = ''
  let isUpdated = false

  async function create(PostContent: InspectionBatchFields) {
    const batch = await CreateInspectionBatch({ PostContent, saveLocalTime })
    // Only logs a failure to store the batch on the phone: the server has it.
    await storeInspectionBatch({ ...batch, pics: [] }).then(() => {
      created = batch.InspectionBatchID
    }, logFailure)
  }

  async function update(PostContent: InspectionBatchFields) {
    await UpdateInspectionBatch({ PostContent })
    await updateStoredInspectionBatch(InspectionBatchID, PostContent).then(() => {
      isUpdated = true
    }, logFailure)
  }

  const form = useForm<BatchValues>({
    values: emptyValues,
    ...(InspectionBatchID && { newest: newestOf(InspectionBatchID) }),
    loadRecord: async () => (InspectionBatchID ? storedValues(InspectionBatchID) : newBatch()),
    checks: [
      [(values) => values.InspectionBatchName, '请输入批次名称', 'InspectionTemplateID'],
      [(values) => values.PrincipalID && values.PrincipalName, '请选择检查人', 'PrincipalID'],
      [(values) => values.PersonLiableID && values.PersonLiableName, '请选择项目经理', 'PersonLiableID'],
      [
        (values) => values.InspectionTemplateID && values.InspectionTemplateName,
        '请选择巡检模板',
        'InspectionTemplateID',
      ],
      [(values) => values.CheckType, '请选择类型', 'CheckType'],
    ],
    send: (values) => (InspectionBatchID ? update : create)(batchFields(values)),
    done() {
      if (!created) return returnResultTo(call && path, call, isUpdated ? undefined : UNANSWERED_FORM_EVENT_DATA)
      NativeUtil.openPage('specialInspection', { ID: created, path })
      setTimeout(() => shell.views.current().close('none'), CLOSE_DELAY)
    },
    logLabel: '315',
    texts: { sent: InspectionBatchID ? '更新成功' : '添加成功' },
  })

  if (InspectionBatchID) NativeUtil.setNativeTitleText('修改巡检批次')
  return { form, choices: useChoices(form.values) }
}
