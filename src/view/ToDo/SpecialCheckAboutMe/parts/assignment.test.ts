import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useAssignment } from './assignment'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { path: 'projectProblems' } }) }))
const answer = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post: answer }))

async function openAssignment() {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  memoryPhone.toasts.length = 0
  NativeUtil.session('proIdAndcheckId', { idArr: ['wall', 'window'] })
  let form!: ReturnType<typeof useAssignment>['form']
  const app = createApp({
    setup: () => {
      ;({ form } = useAssignment())
    },
    render: () => null,
  })
  app.mount(document.createElement('div'))
  await vi.waitFor(() => expect(form.ready).toBe(true))
  const person = { OrgID: 'site', ID: 'him', Name: '高建军' }
  for (const role of ['Rectification', 'Retest']) {
    Object.assign(form.values, Object.fromEntries(Object.entries(person).map(([key, value]) => [role + key, value])))
  }
  return { form, app }
}

it('when a colleague has assigned one of several problems, the user reads that it failed, and the list shows them as they are', async () => {
  const list = memoryPhone.create({ id: 'list', address: '_www/application/index.html#/projectProblems' })
  const { form, app } = await openAssignment()
  answer.mockRejectedValue({ data: { State: 8, Msg: '王丽华已指派' } })
  await form.submit()
  expect(memoryPhone.toasts).toEqual(['王丽华已指派', '提交失败'])
  expect(list.calls).toEqual([['EventUtil.trigger', EventUtil.ENUMS.REFRESH_LIST, undefined]])

  const ask = vi.spyOn(NativeUI, 'showDialog')
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect(ask, 'on leaving').not.toHaveBeenCalled()
  app.unmount()
})

it('of several problems the user reads which one a colleague has assigned, and the next try takes the others', async () => {
  const { form, app } = await openAssignment()
  const sent: string[][] = []
  answer.mockImplementation((key: string, { PostContent }: { PostContent: unknown }) => {
    if (key === 'AssignCCheckProblem') sent.push((PostContent as { CheckProblemIDList: string[] }).CheckProblemIDList)
    const assigned = { ProblemTrackingID: '1', ProblemTrackingType: 8, CreaterID: 'her', CreaterName: '王丽华' }
    return Promise.resolve({
      PostContent: {
        CheckProblemModel: { ProblemDescription: PostContent, Status: PostContent === 'wall' ? 1 : 3 },
        ProblemTrackingList: [{ ProblemTrackingModel: { ...assigned, CreateTime: '2026/05/01 08:00:00' } }],
      },
    })
  })
  await form.submit()
  expect(memoryPhone.toasts).toEqual([expect.stringMatching(/^“wall”王丽华已于05-01 08:00.*其余问题可再次提交$/)])
  await form.submit()
  expect(sent).toEqual([['window']])
  app.unmount()
})
