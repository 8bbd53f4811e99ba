import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { keepCurrentProject, type Project } from '@/services/projects'
import Problems from './onLine.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('never shows the totals of a project under the name of another', async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '', OrgModel: { OrgType: 3 } }))
  keepCurrentProject({ ProID: 'here', ProName: '滨江澜庭' } as Project)
  post.mockImplementation((key: string, { PostContent }: { PostContent: { ProID: string } }) => {
    if (key !== 'HomeCheckProblemProportion') return Promise.resolve({ PostContent: { Items: [] } })
    return PostContent.ProID === 'here'
      ? Promise.resolve({ PostContent: { ProblemCount: 12, Proportion: 8.33 } })
      : Promise.reject(new Error('cut'))
  })
  vi.spyOn(NativeUI, 'createWatermarkMask').mockImplementation(() => undefined)
  const root = document.createElement('div')
  const app = createApp(Problems)
  app.config.warnHandler = () => undefined
  app.mount(root)
  const reads = (text: string) =>
    vi.waitFor(() => expect(root.querySelector('.figures')!.textContent.trim()).toBe(text))
  await reads('·问题总数：12·整改完成率：8.33%')
  NativeUtil.session('selectOnlineProject', { ProID: 'there', ProName: '湖畔中心' })
  EventUtil.trigger('select_project')
  await vi.waitFor(() => expect(memoryPhone.toasts).toEqual(['获取问题整改率失败']))
  await reads('·问题总数：--·整改完成率：--%')
  app.unmount()
})
