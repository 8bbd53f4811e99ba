import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { returnResultTo } from '@/components/chooser'
import { createRequiredFieldCheck, newSaveLocalTime, useForm, refusalReasonOrText } from '@/components/form'
import { choosePeopleForFields, choosePersonForFields } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useQuery } from '@/router/query'
import { type CheckBatch, CheckBatchService } from '@/services/checkProblems'
import type { Project } from '@/services/projects'
import { UNANSWERED_FORM_EVENT_DATA } from '@/sync/storedLists'

const DAYS = 7

type BatchValues = Required<Omit<CheckBatch, 'CreateTime' | 'IsDeleted' | 'IsClosed'>>

function newBatch({ ProID, ProName }: Project): BatchValues {
  const user = signedInUser()
  return {
    CheckBatchID: '',
    CheckBatchName: '',
    ProID,
    ProName,
    PrimaryContractRangeID: '',
    PrimaryContractRangeName: '',
    PrincipalID: user?.ID ?? '',
    PrincipalName: user?.UserName ?? '',
    CheckAccountStr: '',
    CheckAccountNameStr: '',
    RectificationDayCount: DAYS,
    CcAccountStr: '',
    CcAccountNameStr: '',
  }
}

/**
 * Reads a stored batch, with "" for missing values. The project comes from the form, since the stored batch may not
 * name it.
 */
async function storedValues(CheckBatchID: string, empty: BatchValues): Promise<Partial<BatchValues>> {
  const batch = await CheckBatchService.storedBatch(CheckBatchID)
  if (!batch) throw new Error(`no batch ${CheckBatchID}`)
  const fields = Object.keys(empty) as (keyof BatchValues)[]
  const { ProID, ProName } = empty
  return { ...Object.fromEntries(fields.map((field) => [field, batch[field] ?? ''])), ProID, ProName }
}

function useBatchChoices(values: BatchValues, { ProID, OrgID }: Project) {
  const wish = { event: '_people_submit', online: true, searchStr: [{ OrgID }, { ProID }] } as const

  const read = () =>
    CheckBatchService.readContractSections(ProID).catch((error: unknown) => {
      logFailure(error)
      shell.toast('获取标段失败')
      return []
    })
  const early = read()

  async function chooseSection() {
    let sections = await early
    // Reads the sections again if there were none: a synchronisation may have stored them meanwhile.
    if (!sections.length) sections = await read()
    if (!sections.length) return shell.toast('无标段信息')
    const section = await NativeUI.showList(sections, 'PrimaryContractRangeName')
    if (!section) return
    values.PrimaryContractRangeID = section.PrimaryContractRangeID
    values.PrimaryContractRangeName = section.PrimaryContractRangeName
  }

  return {
    chooseSection,
    choosePrincipal: () =>
      choosePersonForFields(values, 'Principal', { ...wish, title: '选择负责人', checkerValue: values.PrincipalID }),
    chooseCheckers: () => choosePeopleForFields(values, 'Check', { ...wish, title: '选择检查人' }),
    chooseCopied: () => choosePeopleForFields(values, 'Cc', { ...wish, title: '选择抄送人员' }),
  }
}

/** The form for a new inspection batch of the project, or for changes to a stored one. */
export function useCheckBatchForm(project: Project) {
  const { CheckBatchID, path } = useQuery({ CheckBatchID: 'text', path: 'text' })
  const empty = newBatch(project)
  const saveLocalTime = newSaveLocalTime()
  const { REFRESH_LIST } = EventUtil.ENUMS
  let hasAnswer = false

  const form = useForm<BatchValues>({
    values: empty,
    loadRecord: async () => (CheckBatchID ? storedValues(CheckBatchID, empty) : null),
    checks: [
      [({ CheckBatchName }) => CheckBatchName.trim(), '请输入检查名称', 'CheckBatchName'],
      createRequiredFieldCheck('PrimaryContractRangeID', '请选择所属标段'),
      createRequiredFieldCheck('PrincipalID', '请选择负责人'),
      createRequiredFieldCheck('CheckAccountStr', '请选择检查人'),
    ],
    async send(postContent) {
      const { UpdateCheckBatch, CreateCheckBatch, storeBatch } = CheckBatchService
      const batch = await (CheckBatchID ? UpdateCheckBatch : CreateCheckBatch)({ postContent, saveLocalTime })
      // The batch has arrived. If it can't be stored on the phone, the next synchronisation brings it.
      await storeBatch(batch).catch(logFailure)
      hasAnswer = true
    },
    // After a lost response the detail page needs no reload: it shows the phone's copy, which hasn't changed.
    reportsUnconfirmed: !CheckBatchID,
    done() {
      if (CheckBatchID) returnResultTo('batchDetail', 'Close_view', undefined)
      else
        returnResultTo(
          path,
          path === 'fieldInspection' ? 'GET_BATCH' : String(REFRESH_LIST),
          hasAnswer ? undefined : UNANSWERED_FORM_EVENT_DATA,
        )
    },
    texts: { sent: CheckBatchID ? '更新成功！' : '添加成功！', failed: refusalReasonOrText('提交失败') },
  })

  NativeUtil.setNativeTitleText(CheckBatchID ? '修改检查批次' : '新增检查批次')
  return { form, choices: useBatchChoices(form.values, project) }
}
