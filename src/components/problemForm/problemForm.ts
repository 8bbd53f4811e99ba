import { ref } from 'vue'
import { EventUtil } from '@/app/events'
import { answerTo } from '@/components/chooser'
import { type FormCheck, type Form, type FormOptions, keptRecord, type Outcome, useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import {
  CheckProblemService,
  type LocalProblem,
  type ProblemSettings,
  readProblemSettings,
} from '@/services/checkProblems'
import { keepDescription } from './latestChoices'
import { type ChoiceManners, useProblemChoices } from './problemChoices'
import { draftChecks, type ProblemValues, valuesOfDraft } from './problemValues'

/** What distinguishes the problems of one kind of inspection from others. */
export interface ProblemKind<Values extends ProblemValues> {
  empty: Values
  levels: (settings: ProblemSettings) => readonly string[]
  /** Returns values for a new problem, which replace those in `empty`. */
  fresh: (settings: ProblemSettings) => Partial<NoInfer<Values>>
  checks: readonly FormCheck<Values>[]
  /** Returns the record that is stored on the phone and sent. */
  record: (values: Values) => LocalProblem
  manners: ChoiceManners
  onSubmit?: FormOptions<Values>['onSubmit']
  /** Labels for the error log: one for sending and saving, one for deleting a draft. */
  lines?: [sending: string, deleting: string]
}

/** The form for a new problem or a draft. The problem is sent to the server, or saved as a draft. */
export function useProblemForm<Values extends ProblemValues>(kind: ProblemKind<Values>) {
  const { saveLocalTime, call, parent } = useQuery({ saveLocalTime: 'text', call: 'text', parent: 'text' })
  const levels = ref<readonly string[]>([])
  const kept = keptRecord(CheckProblemService.drafts, kind.record)

  async function start(): Promise<Partial<Values>> {
    const settings = await readProblemSettings()
    levels.value = kind.levels(settings)
    if (!saveLocalTime) return kind.fresh(settings)
    return valuesOfDraft(await kept.open(saveLocalTime)) as Partial<Values>
  }

  function done(outcome: Outcome) {
    NativeUtil.triggerIn('index', EventUtil.ENUMS.REFRESH_LIST)
    answerTo(parent, call, outcome === 'sent' ? {} : { draftCallBack: true })
  }

  const form: Form<Values> = useForm({
    values: kind.empty,
    start,
    startFailure: '获取草稿失败',
    checks: kind.checks,
    onSubmit: kind.onSubmit,
    async send(values) {
      if (choices.isOwnText()) keepDescription(values)
      await CheckProblemService.CreateBatchProblem(kind.record(values))
    },
    draft: {
      ...kept.draft,
      checks: draftChecks,
      onLeave: 'ask',
      hasWork: ({ pics }) => pics.length,
      whenOffline: true,
      line: kind.lines?.[1],
    },
    line: kind.lines?.[0],
    done,
    texts: { unsaved: '问题还没有保存，是否继续退出页面？' },
  })
  const choices = useProblemChoices(form.values, () => levels.value, kind.manners)
  if (saveLocalTime) NativeUtil.setNativeTitleText('编辑问题')
  return { form, levels, choices, isDraft: Boolean(saveLocalTime) }
}
