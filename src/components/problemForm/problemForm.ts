import { ref } from 'vue'
import { EventUtil } from '@/app/events'
import { answerTo } from '@/components/chooser'
import { type Check, type Form, type FormOptions, keptRecord, type Outcome, useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { CheckProblemService, type LocalProblem, type ProblemSettings, problemSettings } from '@/services/checkProblems'
import { keepDescription } from './latestChoices'
import { type ChoiceManners, useProblemChoices } from './problemChoices'
import { draftChecks, type ProblemValues, valuesOfDraft } from './problemValues'

/** What the problems of one kind of inspection have of their own. */
export interface ProblemKind<Values extends ProblemValues> {
  empty: Values
  levels: (settings: ProblemSettings) => readonly string[]
  /** What a new one begins with. */
  fresh: (settings: ProblemSettings) => Partial<NoInfer<Values>>
  checks: readonly Check<Values>[]
  /** As it is kept, and sent. */
  record: (values: Values) => LocalProblem
  manners: ChoiceManners
  onSubmit?: FormOptions<Values>['onSubmit']
  /** For the error log: where the page sends and saves, and where it deletes a draft. */
  lines?: [sending: string, deleting: string]
}

/** A problem from its first photo to the server, or to the drafts. */
export function useProblemForm<Values extends ProblemValues>(kind: ProblemKind<Values>) {
  const { saveLocalTime, call, parent } = useQuery({ saveLocalTime: 'text', call: 'text', parent: 'text' })
  const levels = ref<readonly string[]>([])
  const kept = keptRecord(CheckProblemService.drafts, kind.record)

  async function start(): Promise<Partial<Values>> {
    const settings = await problemSettings()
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
