import { ref } from 'vue'
import { EventUtil } from '@/app/events'
import { answerTo } from '@/components/chooser'
import { type Form, type Outcome, useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { CheckProblemService, type LocalProblem, problemSettings } from '@/services/checkProblems'
import { keepChoices, keepDescription } from './latestChoices'
import { useProblemChoices } from './problemChoices'
import {
  draftChecks, emptyValues, newValues, photosIn, problemChecks, problemOf, type ProblemValues, valuesOfDraft,
} from './problemValues'

/** A problem from its first photo to the server, or to the drafts. */
export function useProblemForm() {
  const { saveLocalTime, photosSession, call, parent } =
    useQuery({ saveLocalTime: 'text', photosSession: 'text', call: 'text', parent: 'text' })
  const levels = ref<string[]>([])
  let stored: LocalProblem | undefined

  async function start() {
    const settings = await problemSettings()
    levels.value = settings.levels
    if (!saveLocalTime) return newValues(settings, photosIn(photosSession))
    stored = await CheckProblemService.readDraft(saveLocalTime)
    if (!stored) throw new Error(`no draft ${saveLocalTime}`)
    return valuesOfDraft(stored)
  }

  const remove = () => CheckProblemService.deleteDraf({ saveLocalTime: form.values.saveLocalTime })

  function done(outcome: Outcome) {
    NativeUtil.triggerIn('index', EventUtil.ENUMS.REFRESH_LIST)
    answerTo(parent, call, outcome === 'sent' ? {} : { draftCallBack: true })
  }

  const form: Form<ProblemValues> = useForm({
    values: emptyValues,
    start,
    startFailure: '获取草稿失败',
    checks: problemChecks,
    onSubmit: keepChoices,
    async send(values) {
      if (choices.isOwnText()) keepDescription(values)
      await CheckProblemService.CreateBatchProblem(problemOf(values))
    },
    draft: {
      save: (values) => CheckProblemService.updateInsert(problemOf(values)),
      remove,
      undo: () => (stored ? CheckProblemService.updateInsert(stored) : remove()),
      checks: draftChecks,
      onLeave: 'ask',
      hasWork: ({ pics }) => pics.length,
      whenOffline: true,
    },
    done,
    texts: { unsaved: '问题还没有保存，是否继续退出页面？' },
  })
  const choices = useProblemChoices(form.values, () => levels.value)
  return { form, levels, choices, isDraft: Boolean(saveLocalTime) }
}
