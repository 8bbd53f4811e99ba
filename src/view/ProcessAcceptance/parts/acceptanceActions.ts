import { computed } from 'vue'
import { checkAuthCode, signedInUser } from '@/app/permissions'
import { useQuery } from '@/router/query'
import {
  ACCEPTANCE_FORM_ACTION,
  type AcceptanceFormAction,
  acceptanceFormActions,
  VOID_ACCEPTANCE_RIGHT,
} from '@/services/processAcceptance'
import { useAcceptanceClosing } from './acceptanceClosing'
import type { AcceptanceForm } from './acceptanceForm'
import { createAcceptanceActionHandlers } from './acceptanceSteps'

const texts: Record<AcceptanceFormAction, string> = {
  1: '保存草稿',
  2: '删除草稿',
  3: '申请验收',
  4: '验收通过',
  5: '验收不通过',
  6: '作废',
  7: '重选验收人',
}
const mainActions: AcceptanceFormAction[] = [ACCEPTANCE_FORM_ACTION.APPLY, ACCEPTANCE_FORM_ACTION.PASS]
const sendingActions: AcceptanceFormAction[] = [...mainActions, ACCEPTANCE_FORM_ACTION.REJECT]

/** The actions that the acceptance form offers now, the most important ones last. */
export function useAcceptanceActions(acceptance: AcceptanceForm) {
  const { form, mode, isStored } = acceptance
  const { ID } = useQuery({ ID: 'text' })
  const closing = useAcceptanceClosing(acceptance)
  const steps = createAcceptanceActionHandlers(acceptance, closing, ID)

  const actions = computed(() => {
    if (!form.data) return []
    const offered = acceptanceFormActions({
      mode: mode.value,
      model: form.data.record.ProcessAcceptanceModel,
      userId: signedInUser()?.ID ?? '',
      // Stays false if the user saves a draft in this form: he can delete that draft when he opens it again.
      hasDraft: form.data.saveLocalTime !== undefined,
      isStored,
      mayVoid: checkAuthCode(VOID_ACCEPTANCE_RIGHT),
    })
    const others = offered.filter((action) => !mainActions.includes(action))
    return [...others, ...offered.filter((action) => mainActions.includes(action))].map((action) => ({
      text: texts[action],
      run: steps[action],
      inMenu: others.length > 1 && others.includes(action),
      isPlain: others.includes(action),
      isRefusal: action === ACCEPTANCE_FORM_ACTION.REJECT,
      sends: sendingActions.includes(action),
    }))
  })

  return { actions, disabled: closing.busy }
}
