import { AxiosError, type AxiosResponse } from 'axios'
import { createApp, h } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { UploadRefusal } from '@/app/objectStorage/failure'
import { UserError } from '@/utils/userError'
import { logUncaughtErrors, tellUnlessTold } from './errorLog'

beforeEach(() => memoryPhone.reset())

const refused = (State: number) => ({ data: { State, Msg: '已被他人修改' } })

it.each([
  ['a mistake in a page', new TypeError('x is undefined'), true],
  [
    'a server that breaks down',
    new AxiosError('502', AxiosError.ERR_BAD_RESPONSE, undefined, null, {} as AxiosResponse),
    true,
  ],
  ['an answer without a notice', refused(8), true],
  ['a file that was refused without a notice', new UploadRefusal('no'), true],
  ['a file whose refusal has told its reason', new UploadRefusal('no', true), false],
  ['a refusal, which has told its reason', refused(2), false],
  ['a login that has ended', refused(4), false],
  ['a server out of reach', new AxiosError('Network Error', AxiosError.ERR_NETWORK), false],
])('the user hears once of %s', (_name, error, isTold) => {
  tellUnlessTold(error)
  expect(memoryPhone.toasts).toHaveLength(isTold ? 1 : 0)
})

it.each([
  ['words that its page has for it', new UserError('照片没有下载成功'), '照片没有下载成功'],
  ['nothing of a mistake', new TypeError('x is undefined'), undefined],
])('a tap that no page has heard the end of tells %s', async (_name, error, text) => {
  vi.stubGlobal('reportError', vi.fn())
  const app = createApp({ render: () => h('button', { onClick: () => Promise.reject(error as Error) }) })
  logUncaughtErrors(app)
  const page = document.createElement('div')
  app.mount(page)
  page.querySelector('button')!.click()
  await vi.waitFor(() => expect(reportError).toHaveBeenCalledWith(error))
  expect(memoryPhone.toasts).toEqual(text ? [text] : [])
  app.unmount()
  vi.unstubAllGlobals()
})
