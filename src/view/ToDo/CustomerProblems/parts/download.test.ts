import { shell } from '@shell'
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { useHousePictureDownload } from './download'
import { BACKGROUND_DOWNLOAD_KEY, chooseHousePictureDownload } from './downloadPages'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/native/ui', () => ({ NativeUI: { showList: (pages: object[]) => Promise.resolve(pages[0]) } }))

it('a background download whose page no longer exists is reported as running only once', async () => {
  NativeUtil.session(BACKGROUND_DOWNLOAD_KEY, 'gone')
  const choose = () => chooseHousePictureDownload({ call: 'reload', parent: 'list', ProID: 'p' })
  await choose()
  const own = shell.views.current()
  const scope = effectScope()
  scope.run(() => useHousePictureDownload({ line: '' }))
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  scope.stop()
  await choose()
  expect([own.closed, memoryPhone.toasts]).toEqual([true, ['已有下载任务正在进行']])
})
