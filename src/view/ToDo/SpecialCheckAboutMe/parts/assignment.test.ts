/*
 * Submits the assignment form while the mocked `post` refuses, and checks what the user is told
 * and which page is asked to reload. Two ids are handed over through the session, and the route's
 * `path` matches the address of a list page opened in the simulated phone, so the form's reload
 * event has somewhere to arrive. The refusal must leave the form in a state that the back button
 * can leave without a question.
 */
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useSpecialProblemAssignmentForm } from './assignment'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { path: 'projectProblems' } }) }))
const answer = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post: answer }))

it('when a colleague has assigned one of several problems, the user is told of the failure and the list reloads', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  NativeUtil.session('proIdAndcheckId', { idArr: ['wall', 'window'] })
  const list = memoryPhone.create({ id: 'list', address: '_www/application/index.html#/projectProblems' })
  let form!: ReturnType<typeof useSpecialProblemAssignmentForm>['form']
  const app = createApp({
    setup: () => {
      ;({ form } = useSpecialProblemAssignmentForm())
    },
    render: () => null,
  })
  app.mount(document.createElement('div'))
  await vi.waitFor(() => expect(form.ready).toBe(true))
  const person = { OrgID: 'site', ID: 'him', Name: '高建军' }
  for (const role of ['Rectification', 'Retest']) {
    // Joins each role with each key, giving for example `RectificationOrgID` and `RetestName`. The
    // form's checks need these fields, and without them `submit` would stop before the request.
    Object.assign(form.values, Object.fromEntries(Object.entries(person).map(([key, value]) => [role + key, value])))
  }
  answer.mockRejectedValue({ data: { State: 8, Msg: '王丽华已指派' } })
  await form.submit()
  expect(memoryPhone.toasts).toEqual(['王丽华已指派', '提交失败'])
  // The single event comes from the `catch` of the form's `send`.
  expect(list.calls).toEqual([['EventUtil.trigger', EventUtil.ENUMS.REFRESH_LIST, undefined]])

  // Spied on only now, so that just the dialogs shown on leaving count.
  const ask = vi.spyOn(NativeUI, 'showDialog')
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(ask, 'on leaving').not.toHaveBeenCalled()
  app.unmount()
})
