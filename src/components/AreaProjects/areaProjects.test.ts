/*
 * Mounts the component in a detached element and compares its whole text, which checks names,
 * headings and their order together.
 */
import { Collapse, CollapseItem } from 'vant'
import { expect, it } from 'vitest'
import { createApp, h } from 'vue'
import type { Project } from '@/services/projects'
import AreaProjects from './index.vue'

it('lists projects without an area under a heading of their own', () => {
  // Null and an empty string both mean no area, so the last two projects share one heading.
  const projects = [
    { ProID: '1', ProName: '澜庭', AreaOrgID: 'east', AreaOrgName: '华东' },
    { ProID: '2', ProName: '总部大楼', AreaOrgID: null, AreaOrgName: null },
    { ProID: '3', ProName: '仓库', AreaOrgID: '', AreaOrgName: '' },
  ] as Project[]
  const root = document.createElement('div')
  const app = createApp({ render: () => h(AreaProjects, { projects, unfolded: true }) })
  app.use(Collapse).use(CollapseItem).mount(root)
  expect(root.textContent).toBe('华东澜庭未分区域总部大楼仓库')
  app.unmount()
})
