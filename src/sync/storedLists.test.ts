/*
 * Checks that a list downloads its rows again when a batch form closes while its request is still
 * unanswered. Each case registers the list's listener, opens and submits a real form against a
 * request that never settles, then triggers the back button. The form's event must lead to one
 * download, followed by `show`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import type { Form } from '@/components/form'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useCheckBatchForm as useCheckForm } from '@/view/FieldInspection/parts/batchForm'
import { useInspectionBatchForm as useInspectionForm } from '@/view/SpecialInspection/parts/batchForm'
import { downloadAfterUnansweredForm } from './storedLists'

/**
 * `vi.mock` is moved above ordinary constants, so its factory can only use a mock that is hoisted
 * too.
 */
const { request } = vi.hoisted(() => ({ request: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post: request }))
// `call` matches the event name that the inspection case listens for.
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { path: 'list', call: 'changed' } }) }))

const { BACK_BUTTON, REFRESH_LIST } = EventUtil.ENUMS
let scope: EffectScope
beforeEach(() => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  scope = effectScope()
})
afterEach(() => scope.stop())

const check = { CheckBatchName: 'a', PrimaryContractRangeID: 's', PrincipalID: 'p', CheckAccountStr: 'c' }
const inspection = {
  InspectionBatchName: 'a',
  PrincipalID: 'p',
  PrincipalName: 'p',
  PersonLiableID: 'm',
  PersonLiableName: 'm',
  InspectionTemplateID: 't',
  InspectionTemplateName: 't',
}

it.each([
  ['check', REFRESH_LIST, check, () => useCheckForm({ ProID: 'a', ProName: 'a' } as never).form],
  ['inspection', 'changed', inspection, () => useInspectionForm().form],
])(
  'a new batch is fetched for the list when its form closed before the answer came: %s',
  async (_, event, values, open) => {
    request.mockImplementation(() => new Promise(() => {}))
    vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
    // Passes the event on within this page, whatever the path, because the listener is registered
    // here.
    vi.spyOn(NativeUtil, 'triggerIn').mockImplementation((_path, name, news) => {
      EventUtil.trigger(name, news)
    })
    const [download, show] = [vi.fn(() => Promise.resolve()), vi.fn()]
    downloadAfterUnansweredForm(event, download, show)
    // Without `isLost` in its data, the event must not start a download.
    EventUtil.trigger(event)
    expect(download).not.toHaveBeenCalled()

    const form = scope.run<Pick<Form<object>, 'ready' | 'values' | 'submit'>>(open)!
    await vi.waitUntil(() => form.ready)
    Object.assign(form.values, values)
    void form.submit()
    // Lets the submission get under way before the form is closed.
    await new Promise((resolve) => setTimeout(resolve, 10))
    EventUtil.trigger(BACK_BUTTON)
    // `show` runs only after the download has resolved, so the count below is final.
    await vi.waitUntil(() => show.mock.calls.length)
    expect(download).toHaveBeenCalledOnce()
  },
)
