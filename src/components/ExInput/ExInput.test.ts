import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, effectScope, h, ref } from 'vue'
import { shell } from '@shell'
import { memoryPhone } from '../../../tests/support/memoryPhone'

const listen = vi.fn<() => Promise<string>>()
const stop = vi.fn<() => void>()
Object.assign(shell, { speech: { available: true, listen, stop } })
const { default: ExInput } = await import('./index.vue')
const { useDictation } = await import('./dictation')
const { useForm } = await import('@/components/form')

beforeEach(() => memoryPhone.reset())

it.each([
  ['', () => Promise.resolve('abc'), ['input abc', 'voice abc'], []],
  [null as never, () => Promise.resolve('abc'), ['input abc', 'voice abc'], []],
  ['abc', () => Promise.resolve('def'), ['input abcdef', 'voice abcdef'], []],
  ['abc', () => Promise.reject(new Error('no-speech')), [], ['语音识别时发生错误，无法识别内容']],
  [
    'abc',
    () => Promise.reject(new Error('not-allowed')),
    [],
    ['语音识别时发生错误，无法识别内容', '请在浏览器的网站设置和手机的系统设置中允许使用麦克风'],
  ],
])('dictated words are appended to "%s"', async (before, said, heard, toasts) => {
  listen.mockImplementation(said)
  const text = ref(before)
  const events: string[] = []
  const input = ref<{ voiceHandler: () => Promise<void> }>()
  const app = createApp({
    render: () =>
      h(ExInput, {
        ref: input,
        value: text.value,
        'onUpdate:value': (value: string) => {
          text.value = value
        },
        onInput: (value: string) => events.push(`input ${value}`),
        onVoice: (value: string) => events.push(`voice ${value}`),
      }),
  })
  app.config.warnHandler = () => undefined
  app.mount(document.createElement('div'))
  await input.value!.voiceHandler()
  expect([events, memoryPhone.toasts]).toEqual([heard, toasts])
  app.unmount()
})

it('a form that is sent during a dictation includes the dictated words', async () => {
  listen.mockReturnValue(
    new Promise((resolve) => {
      stop.mockImplementation(() => setTimeout(() => resolve('钢筋外露'), 20))
    }),
  )
  const send = vi.fn(() => Promise.resolve())
  const form = effectScope().run(() => useForm({ values: { text: '三层' }, send, sendsOffline: true }))!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  const { dictate } = useDictation((words) => {
    form.values.text += words
  })
  void dictate()
  await form.submit()
  expect(send).toHaveBeenCalledWith({ text: '三层钢筋外露' }, expect.anything(), { text: '三层' })
})
