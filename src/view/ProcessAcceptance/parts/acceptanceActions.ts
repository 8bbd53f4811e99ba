import { computed } from 'vue'
import { checkAuthCode, signedInUser } from '@/app/permissions'
import { useQuery } from '@/router/query'
import { FORM_ACTION, type FormAction, formActions, VOID_RIGHT } from '@/services/processAcceptance'
import { useAcceptanceClosing } from './acceptanceClosing'
import type { AcceptanceForm } from './acceptanceForm'
import { createActionHandlers } from './acceptanceSteps'

const texts: Record<FormAction, string> = {
  1: '保存草稿',
  2: '删除草稿',
  3: '申请验收',
  4: '验收通过',
  5: '验收不通过',
  6: '作废',
  7: '重选验收人',
}
const mainActions: FormAction[] = [FORM_ACTION.APPLY, FORM_ACTION.PASS]
const sendingActions: FormAction[] = [...mainActions, FORM_ACTION.REJECT]

/** The actions that the acceptance form offers now, the most important ones last. */
export function useAcceptanceActions(acceptance: AcceptanceForm) {
  const { form, mode, isStored } = acceptance
  const { ID } = useQuery({ ID: 'text' })
  const closing = useAcceptanceClosing(acceptance)
  const steps = createActionHandlers(acceptance, closing, ID)

  const actions = computed(() => {
    if (!form.data) return []
    const offered = formActions({
      mode: mode.value,
      model: form.data.record.ProcessAcceptanceModel,
      userId: signedInUser()?.ID ?? '',
      // Only a draft with which the form was opened counts. A draft saved since can be deleted at the next visit.
      hasDraft: form.data.saveLocalTime !== undefined,
      isStored,
      mayVoid: checkAuthCode(VOID_RIGHT),
    })
    const others = offered.filter((action) => !mainActions.includes(action))
    return [...others, ...offered.filter((action) => mainActions.includes(action))].map((action) => ({
      text: texts[action],
      run: steps[action],
      inMenu: others.length > 1 && others.includes(action),
      isPlain: others.includes(action),
      isRefusal: action === FORM_ACTION.REJECT,
      sends: sendingActions.includes(action),
    }))
  })

  return { actions, disabled: closing.busy }
}
