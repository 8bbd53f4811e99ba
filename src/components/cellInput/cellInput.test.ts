import { expect, it } from 'vitest'
import { createApp, h } from 'vue'
import { Icon } from 'vant'
import '../../../tests/support/memoryPhone'
import CellInput from './index.vue'

it.each([
  ['by its name', { FileUrl: 'a.pdf', FileName: '方案.pdf' }, true, ['方案.pdf']],
  ['without a name', { FileUrl: 'a.pdf' }, true, ['']],
  ['whose name is not to be shown', { FileUrl: 'a.pdf', FileName: '方案.pdf' }, false, ['查看文件']],
  ['that has no address', { FileUrl: '', FileName: '方案.pdf' }, false, []],
])('a file can be opened: %s', (_case, file, showName, links) => {
  const root = document.createElement('div')
  const app = createApp({ render: () => h(CellInput, { value: [file], showName, read: true }) }).use(Icon)
  app.mount(root)
  expect([...root.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual(links)
  app.unmount()
})
