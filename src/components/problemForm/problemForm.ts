import { ref } from 'vue'
import { EventUtil } from '@/app/events'
import { returnResultTo } from '@/components/chooser'
import {
  type FormCheck,
  type Form,
  type FormOptions,
  createLocalRecordDraftOptions,
  type FormOutcome,
  useForm,
} from '@/components/form'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import {
  CheckProblemService,
  type LocalProblem,
  type ProblemSettings,
  readProblemSettings,
} from '@/services/checkProblems'
import { rememberTypedDescription } from './latestChoices'
import { type ProblemChooserOptions, useProblemChoosers } from './problemChoices'
import { problemDraftChecks, type ProblemValues, problemValuesOfDraft } from './problemValues'

/** What distinguishes the problems of one kind of inspection from others. */
export interface ProblemFormKind<Values extends ProblemValues> {
  empty: Values
  levels: (settings: ProblemSettings) => readonly string[]
  /** Returns values for a new problem, which replace those in `empty`. */
  valuesOfNewProblem: (settings: ProblemSettings) => Partial<NoInfer<Values>>
  checks: readonly FormCheck<Values>[]
  /** Returns the record that is stored on the phone and sent. */
  toRecord: (values: Values) => LocalProblem
  chooserOptions: ProblemChooserOptions
  onSubmit?: FormOptions<Values>['onSubmit']
  /** Labels for the error log: one for sending and saving, one for deleting a draft. */
  logLabels?: [sending: string, deleting: string]
}

/** The form for a new problem or a draft. The problem is sent to the server, or saved as a draft. */
export function useProblemForm<Values extends ProblemValues>(kind: ProblemFormKind<Values>) {
  const { saveLocalTime, call, parent } = useQuery({ saveLocalTime: 'text', call: 'text', parent: 'text' })
  const levels = ref<readonly string[]>([])
  const kept = createLocalRecordDraftOptions(CheckProblemService.drafts, kind.toRecord)

  async function loadRecord(): Promise<Partial<Values>> {
    const settings = await readProblemSettings()
    levels.value = kind.levels(settings)
    if (!saveLocalTime) return kind.valuesOfNewProblem(settings)
    return problemValuesOfDraft(await kept.open(saveLocalTime)) as Partial<Values>
  }

  function done(outcome: FormOutcome) {
    NativeUtil.triggerIn('index', EventUtil.ENUMS.REFRESH_LIST)
    returnResultTo(parent, call, outcome === 'sent' ? {} : { draftCallBack: true })
  }

  const form: Form<Values> = useForm({
    values: kind.empty,
    loadRecord,
    loadFailure: '获取草稿失败',
    checks: kind.checks,
    onSubmit: kind.onSubmit,
    async send(values) {
      if (choices.isOwnText()) rememberTypedDescription(values)
      await CheckProblemService.CreateBatchProblem(kind.toRecord(values))
    },
    draft: {
      ...kept.draft,
      checks: problemDraftChecks,
      onLeave: 'ask',
      // A new problem may begin with photos that the user has taken on the page before.
      hasWork: ({ pics }, hasChanged) => hasChanged || (!saveLocalTime && pics.length),
      whenOffline: true,
      logLabel: kind.logLabels?.[1],
    },
    logLabel: kind.logLabels?.[0],
    done,
    texts: { unsaved: '问题还没有保存，是否继续退出页面？' },
  })
  const choices = useProblemChoosers(form.values, () => levels.value, kind.chooserOptions)
  if (saveLocalTime) NativeUtil.setNativeTitleText('编辑问题')
  return { form, levels, choices, isDraft: Boolean(saveLocalTime) }
}
