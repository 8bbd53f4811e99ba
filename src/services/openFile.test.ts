import { shell } from '@shell'
import { beforeEach, expect, it, vi } from 'vitest'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { openFile } from './openFile'

const opened = () => vi.mocked(NativeUtil.openPage).mock.calls.at(-1)

beforeEach(() => {
  vi.restoreAllMocks()
  memoryPhone.reset()
  vi.spyOn(NativeUtil, 'openPage').mockReturnValue(memoryPhone.current)
  vi.spyOn(NativeUI, 'showOffice').mockReturnValue(undefined)
  vi.spyOn(shell, 'exportFile').mockResolvedValue(true)
})

it('shows pictures, PDF files and office files in the application', async () => {
  await openFile('https://a.test/1.jpg')
  expect(opened()).toEqual(['pictureView', { session: 'ImgList' }])
  expect(JSON.parse(NativeUtil.session<string>('ImgList')!)).toEqual(['https://a.test/1.jpg'])
  await openFile('https://a.test/2.pdf')
  expect(opened()).toEqual(['pdfVIew', { url: 'https://a.test/2.pdf' }])
  await openFile('https://a.test/3.docx')
  expect(NativeUI.showOffice).toHaveBeenCalledWith('https://a.test/3.docx')
})

it('shows an error for a record without the address of a file', async () => {
  await openFile(null, '总平面图.dwg')
  expect(memoryPhone.toasts).toEqual(['下载失败'])
})

it.each([
  ['exports a drawing that is already on the phone', { kept: true, answer: -1, status: 0 }, true, []],
  ['downloads and exports a drawing if the user agrees', { kept: false, answer: 1, status: 200 }, true, []],
  ['does not export a drawing if the user declines the download', { kept: false, answer: 0, status: 200 }, false, []],
  ['shows an error if the download of a drawing fails', { kept: false, answer: 1, status: 0 }, false, ['下载失败']],
])('%s', async (_, { kept, answer, status }, given, toasts) => {
  vi.spyOn(shell.files, 'exists').mockResolvedValue(kept)
  vi.spyOn(shell.files, 'read').mockResolvedValue(new Blob(['AC1032']))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(answer)
  vi.spyOn(shell.transfers, 'download').mockResolvedValue(status)
  await openFile('https://a.test/4.dwg', '总平面图')
  expect(vi.mocked(shell.exportFile).mock.calls.map(([, name]) => name)).toEqual(given ? ['总平面图.dwg'] : [])
  expect(memoryPhone.toasts).toEqual(toasts)
})

it.each([
  ['mp4', false, 0],
  ['mp4', true, 1],
  ['dwg', false, 1],
])(
  'after the user has closed the waiting layer, a drawing opens, but a film does not (%s, layer still open: %s)',
  async (type, isAwaited, times) => {
    vi.spyOn(shell.files, 'exists').mockResolvedValue(false)
    vi.spyOn(shell.files, 'read').mockResolvedValue(new Blob(['content']))
    vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
    const play = vi.spyOn(NativeUI, 'showVideoMonitor').mockResolvedValue(memoryPhone.current)
    vi.spyOn(shell.transfers, 'download').mockImplementation(() => {
      if (!isAwaited) memoryPhone.views.at(-1)!.close()
      return Promise.resolve(200)
    })
    await openFile(`https://a.test/5.${type}`)
    expect(play.mock.calls.length + vi.mocked(shell.exportFile).mock.calls.length).toBe(times)
    expect(memoryPhone.toasts).toEqual([])
  },
)
