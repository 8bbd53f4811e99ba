import * as Vant from 'vant'
import { expect, it, vi } from 'vitest'
import { type Component, createApp } from 'vue'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { useTaxLineEditor } from '@/components/approval'
import TaxFields from '@/components/approval/TaxFields.vue'
import { PlanPicture } from '@/components/planMarks'
import Projects from './home/selectMoreProject.vue'
import Majors from './Visa/selectRelatedMajors.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
const answers: Record<string, unknown> = {
  // The parameter exists on the server, but has no value.
  GetParameter: [{ Value: null }],
  GetAuthorityProjectList: [{ ProID: 'p', ProName: '望海苑', AreaOrgID: 'a', AreaOrgName: '华南区域' }],
}
vi.mock('@/app/request', async (original) => ({
  ...(await original<object>()),
  post: (key: string) => Promise.resolve({ PostContent: answers[key] ?? null }),
}))

const taxes = useTaxLineEditor(
  { taxLines: [], removedLines: [] },
  () => '100',
  () => [],
)

it.each<[missing: string, page: Component, props: Record<string, unknown>, told: string]>([
  ['tax categories of a contract', TaxFields, { lines: [], taxes }, '还没有可选的税目'],
  ['the plan of a floor', PlanPicture, { address: '', marks: [] }, '还没有图纸'],
  ['majors', Majors, {}, '还没有设置专业'],
  ['names of the stages', Projects, {}, '望海苑'],
])('without %s the page shows a notice, or works all the same', async (_, page, props, told) => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const root = document.body.appendChild(document.createElement('div'))
  const app = createApp(page, props).use(Vant)
  app.mount(root)
  memoryPhone.current.show()
  await vi.waitFor(() => {
    root.querySelector<HTMLElement>('[aria-expanded="false"]')?.click()
    expect(document.body.textContent).toContain(told)
  })
  app.unmount()
  root.remove()
})
