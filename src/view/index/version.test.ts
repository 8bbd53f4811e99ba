import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { checkApplicationVersion } from './version'

const offer = (lastVersionStr: string) =>
  vi.fn(() =>
    Promise.resolve(Response.json({ ANDROID: { lastVersionStr, pagePath: 'site.apk' }, description: '新版本' })),
  )

const questions = () => memoryPhone.views.filter(({ extras }) => extras.dialogTitle === '版本更新')
const answer = (value: number) => {
  const dialog = questions().at(-1)!
  EventUtil.trigger(String(dialog.extras.callbackHandlerKey), value)
  dialog.close()
}

beforeEach(() => memoryPhone.reset())
afterEach(() => vi.unstubAllGlobals())

it.each([
  ['3.3', 0],
  ['3.2.9', 0],
  ['3.4', 1],
])('if the server offers version %s, the user is asked %d times to update', async (version, times) => {
  vi.stubGlobal('fetch', offer(version))
  const checked = checkApplicationVersion()
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled())
  await new Promise((resolve) => setTimeout(resolve))
  expect(questions()).toHaveLength(times)
  if (times) answer(1)
  await checked
  expect(memoryPhone.quits).toBe(times)
})

it('the question is repeated if a newly opened page has closed it; if the user closes it, the application quits', async () => {
  vi.stubGlobal('fetch', offer('4.0'))
  const checked = checkApplicationVersion()
  await vi.waitFor(() => expect(questions()).toHaveLength(1))
  NativeUtil.openPage('fieldInspection')
  answer(-1)
  await vi.waitFor(() => expect(questions()).toHaveLength(1))
  expect(memoryPhone.quits).toBe(0)
  answer(-1)
  await checked
  expect(memoryPhone.quits).toBe(1)
})

it.each([
  ['is shown', 'wifi', 1],
  ['is dropped without a network', 'none', 0],
] as const)('the question waits until a form with input is closed, and then %s', async (_, connection, times) => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', offer('4.0'))
  const checked = checkApplicationVersion()
  const form = NativeUtil.openPage('checkProblemAdd')
  form.hasInput = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(questions()).toHaveLength(0)
  memoryPhone.connection = connection
  form.close()
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  expect(questions()).toHaveLength(times)
  if (times) answer(1)
  await checked
})

it('a failed check for a new version shows a toast only if there is a network', async () => {
  vi.stubGlobal(
    'fetch',
    vi.fn(() => Promise.reject(new Error())),
  )
  memoryPhone.connection = 'none'
  await checkApplicationVersion()
  expect(memoryPhone.toasts).toEqual([])
  memoryPhone.connection = 'wifi'
  await checkApplicationVersion()
  expect(memoryPhone.toasts).toEqual(['无法获取最新版本信息'])
})
