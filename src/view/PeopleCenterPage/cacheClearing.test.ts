import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { confirmAndClearCache } from './cacheClearing'

const clearing = vi.hoisted(() => ({ clearAllCache: vi.fn(), countUnsentWork: vi.fn<() => Promise<number>>() }))
const ui = vi.hoisted(() => ({ showDialog: vi.fn(), showWaiting: vi.fn() }))
vi.mock('@/services/clearing', () => clearing)
vi.mock('@/native/ui', () => ({ NativeUI: ui }))
vi.mock('@/utils/debugLog', async (original) => ({ ...(await original<object>()), logHandledError: vi.fn() }))

beforeEach(() => {
  memoryPhone.reset()
  vi.resetAllMocks()
  clearing.clearAllCache.mockImplementation((callback: (outcome: object) => void) => callback({ status: 0 }))
})

it('clearing shows that it waits for a synchronisation, and is cancelled if the user closes that message', async () => {
  const layers: { text: string; leave(): void }[] = []
  ui.showWaiting.mockImplementation((text: string) => {
    let leave = () => {}
    layers.push({ text, leave: () => leave() })
    return {
      close: () => Promise.resolve(),
      onClose: (listener: () => void) => {
        leave = listener
      },
    }
  })
  clearing.countUnsentWork.mockResolvedValue(0)
  ui.showDialog.mockResolvedValue(1)
  let signal: AbortSignal | undefined
  clearing.clearAllCache.mockImplementation((_callback, _photos, waiting: { signal: AbortSignal }) => {
    signal = waiting.signal
    return new Promise<void>((resolve) => signal!.addEventListener('abort', () => resolve()))
  })
  const clearingEnds = confirmAndClearCache()
  await vi.waitFor(() => expect(layers.map(({ text }) => text)).toEqual(['数据同步结束后开始清除，关闭则不清除']))
  layers[0]!.leave()
  await clearingEnds
  expect(signal?.aborted).toBe(true)
  expect(memoryPhone.toasts).toEqual([])
})

it.each([
  ['nothing is unsent', () => Promise.resolve(0), 1],
  ['a draft waits', () => Promise.resolve(1), 2],
  ["a table can't be read", () => Promise.reject(new Error('disk')), 2],
])(
  'when %s, the cache is cleared only after the user has confirmed every question',
  async (_case, unsent, questions) => {
    clearing.countUnsentWork.mockImplementation(unsent)
    ui.showDialog.mockResolvedValue(1)
    await confirmAndClearCache()
    expect(ui.showDialog).toHaveBeenCalledTimes(questions)
    expect(memoryPhone.toasts).toEqual(['已清除所有缓存'])

    clearing.clearAllCache.mockClear()
    for (let confirmed = 0; confirmed < questions; confirmed++) {
      ui.showDialog.mockReset().mockResolvedValue(0)
      for (let answer = 0; answer < confirmed; answer++) ui.showDialog.mockResolvedValueOnce(1)
      await confirmAndClearCache()
    }
    expect(clearing.clearAllCache).not.toHaveBeenCalled()
  },
)
