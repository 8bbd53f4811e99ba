import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import ScheduleList from './index.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const node = (name: string, Status: number, LogTime = '0001/01/01 00:00:00') => ({
  NodeID: name,
  AccountID: name,
  AccountName: name,
  LogTime,
  WorkDay: 0,
  Desciption: null,
  Status,
})

function open(infos: object) {
  post.mockImplementation((key: string) =>
    Promise.resolve({ PostContent: key === 'WorkFlowGetCommonInfos' ? infos : [] }),
  )
  const app = createApp({ render: () => h(ScheduleList, { MainID: 'document' }) })
  app.config.warnHandler = () => undefined
  const root = document.createElement('div')
  app.mount(root)
  return { app, root }
}

it('a decision on the page of a message appears', async () => {
  const started = node('me', 5, '2026/05/01 08:00:00')
  const infos = { RouteLogList: [started, node('first', 1)] }
  const { app, root } = open(infos)
  await vi.waitFor(() => expect(root.textContent).toContain('first'))
  infos.RouteLogList = [started, node('first', 2, '2026/05/02 08:00:00')]
  EventUtil.trigger('record_change', { id: 'document' })
  await vi.waitFor(() => expect(root.textContent).toContain('审批通过'))
  app.unmount()
})

it('after quick taps on two steps, the first one gets the new person', async () => {
  memoryPhone.reset()
  NativeUtil.storage('UserInfo', { ID: 'me' })
  const infos = {
    WorkFlow: { FlowID: 'flow', Status: 1, CreaterID: 'me' },
    RouteLogList: [node('me', 5, '2026/05/01 08:00:00'), node('first', 1), node('second', 0)],
  }
  const { app, root } = open(infos)
  await vi.waitFor(() => expect(root.querySelectorAll('van-button')).toHaveLength(2))
  for (const button of root.querySelectorAll<HTMLElement>('van-button')) button.click()
  expect(memoryPhone.views.filter(({ address }) => address.includes('onlinePeopleSelect'))).toHaveLength(1)

  NativeUtil.session('selectPeopleArr', JSON.stringify([{ id: 'new', username: '高建军' }]))
  EventUtil.trigger('PEOPLE_SUBMIT')
  const PostContent = { FlowID: 'flow', NodeID: 'first', AccountID: 'new', AccountName: '高建军' }
  await vi.waitFor(() => expect(post).toHaveBeenCalledWith('UpdateWorkFlowNode', { PostContent }))
  app.unmount()
})
