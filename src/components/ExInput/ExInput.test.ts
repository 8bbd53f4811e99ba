import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, ref } from 'vue'
import { shell } from '@shell'
import { memoryPhone } from '../../../tests/support/memoryPhone'

const listen = vi.fn<() => Promise<string>>()
Object.assign(shell, { speech: { available: true, listen, stop: vi.fn() } })
const { default: ExInput } = await import('./index.vue')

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
    ['语音识别时发生错误，无法识别内容', '请在手机的系统设置中允许浏览器使用麦克风'],
  ],
])('appends what is said to "%s"', async (before, said, heard, toasts) => {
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
