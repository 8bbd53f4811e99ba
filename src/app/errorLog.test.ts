/*
 * Checks which errors reach the user as a toast. `showFailureUnlessShown` is called directly with
 * failures of pages, requests and uploads; `logUncaughtErrors` is tested through a small Vue
 * application whose button fails. The request layer isn't installed here, so the toasts counted
 * are those of the error handling alone.
 */
import { AxiosError, type AxiosResponse } from 'axios'
import { createApp, h } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { UploadRefusal } from '@/app/objectStorage/failure'
import { UserError } from '@/utils/userError'
import { logUncaughtErrors, showFailureUnlessShown } from './errorLog'

beforeEach(() => memoryPhone.reset())

/**
 * The message is the same for each `State`, so only the number decides: 8 leads to a toast, 2 and
 * 4 don't.
 */
const refused = (State: number) => ({ data: { State, Msg: '已被他人修改' } })

it.each([
  ['a mistake in a page', new TypeError('x is undefined'), true],
  [
    'a server that breaks down',
    new AxiosError('502', AxiosError.ERR_BAD_RESPONSE, undefined, null, {} as AxiosResponse),
    true,
  ],
  ['a refused request without a message', refused(8), true],
  ['a refused file without a message', new UploadRefusal('no'), true],
  ['a refused file whose message was shown', new UploadRefusal('no', true), false],
  ['a refused request whose message was shown', refused(2), false],
  ['a login that has ended', refused(4), false],
  ['a server out of reach', new AxiosError('Network Error', AxiosError.ERR_NETWORK), false],
])('shows one toast for %s, unless the request layer has shown a message', (_name, error, isTold) => {
  showFailureUnlessShown(error)
  expect(memoryPhone.toasts).toHaveLength(isTold ? 1 : 0)
})

it.each([
  ['the message of a UserError', new UserError('照片没有下载成功'), '照片没有下载成功'],
  ['nothing for any other error', new TypeError('x is undefined'), undefined],
])('an unhandled error in a click handler shows %s', async (_name, error, text) => {
  // The stub records the error instead of raising it as an uncaught one on the window.
  vi.stubGlobal('reportError', vi.fn())
  // Vue passes the rejection of a promise that a click handler returns to the application's error
  // handler.
  const app = createApp({ render: () => h('button', { onClick: () => Promise.reject(error as Error) }) })
  logUncaughtErrors(app)
  const page = document.createElement('div')
  app.mount(page)
  page.querySelector('button')!.click()
  // The rejection is handled only after `click` has returned, so the test has to wait for it.
  await vi.waitFor(() => expect(reportError).toHaveBeenCalledWith(error))
  expect(memoryPhone.toasts).toEqual(text ? [text] : [])
  app.unmount()
  vi.unstubAllGlobals()
})
