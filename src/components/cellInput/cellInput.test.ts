import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { Icon } from 'vant'
import '../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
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

it('a file is not lost when its cell has scrolled out of sight before it was sent', async () => {
  let answer = () => {}
  vi.spyOn(NativeUtil, 'uploadFile').mockReturnValueOnce(
    new Promise((resolve) => {
      answer = () => resolve({ PostContent: [{ Address: 'upload/a.pdf', FileName: 'a.pdf' }] } as never)
    }),
  )
  const taken = vi.fn<(files: unknown) => void>()
  const root = document.createElement('div')
  const app = createApp({ render: () => h(CellInput, { 'onUpdate:value': taken }) }).use(Icon)
  app.mount(root)
  const input = root.querySelector('input')!
  Object.defineProperty(input, 'files', { value: [new File(['%PDF'], 'a.pdf')] })
  input.dispatchEvent(new Event('change'))
  await vi.waitUntil(() => vi.mocked(NativeUtil.uploadFile).mock.calls.length)
  app.unmount()
  answer()
  await vi.waitUntil(() => taken.mock.calls.length)
  expect(taken).toHaveBeenCalledWith([{ FileUrl: 'upload/a.pdf', FileName: 'a.pdf', FileSize: 4 }])
})
