import { expect, it, vi } from 'vitest'
import { createApp, h } from 'vue'
import { Icon } from 'vant'
import '../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import CellInput from './index.vue'

it.each([
  ['shows the file name', { FileUrl: 'a.pdf', FileName: '方案.pdf' }, true, ['方案.pdf']],
  ['is empty for a file without a name', { FileUrl: 'a.pdf' }, true, ['']],
  ['shows a general text if the name is hidden', { FileUrl: 'a.pdf', FileName: '方案.pdf' }, false, ['查看文件']],
  ['is missing for a hidden name without an address', { FileUrl: '', FileName: '方案.pdf' }, false, []],
])('the button that opens a file %s', (_case, file, showName, links) => {
  const root = document.createElement('div')
  const app = createApp({ render: () => h(CellInput, { value: [file], showName, read: true }) }).use(Icon)
  app.mount(root)
  expect([...root.querySelectorAll('button')].map(({ textContent }) => textContent)).toEqual(links)
  app.unmount()
})

it('a file is kept if its field was removed before the upload ended', async () => {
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
