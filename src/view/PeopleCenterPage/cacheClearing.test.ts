import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { clearCache } from './cacheClearing'

const clearing = vi.hoisted(() => ({ clearAllCache: vi.fn(), unsentWork: vi.fn<() => Promise<number>>() }))
const ui = vi.hoisted(() => ({ showDialog: vi.fn(), showWaiting: () => ({ close: () => Promise.resolve() }) }))
vi.mock('@/sync/clearing', () => clearing)
vi.mock('@/native/ui', () => ({ NativeUI: ui }))
vi.mock('@/utils/errorLog', async (original) => ({ ...(await original<object>()), showErrorTips: vi.fn() }))

beforeEach(() => {
  memoryPhone.reset()
  vi.resetAllMocks()
  clearing.clearAllCache.mockImplementation((callback: (outcome: object) => void) => callback({ status: 0 }))
})

it('leaves the user in the project, whose data come anew', async () => {
  const item = { ProID: 'b' }
  memoryPhone.storage.set('NowProject', JSON.stringify(JSON.stringify(item)))
  const index = memoryPhone.create({ id: 'index', address: '_www/application/index.html#/index' })
  clearing.unsentWork.mockResolvedValue(0)
  ui.showDialog.mockResolvedValue(1)
  await clearCache()
  expect(index.calls).toEqual([['EventUtil.trigger', 'select_project', { item }]])
})

it.each([
  ['nothing is unsent', () => Promise.resolve(0), 1],
  ['a draft waits', () => Promise.resolve(1), 2],
  ['a table can\'t be read', () => Promise.reject(new Error('disk')), 2],
])('when %s, it asks before it clears', async (_case, unsent, questions) => {
  clearing.unsentWork.mockImplementation(unsent)
  ui.showDialog.mockResolvedValue(1)
  await clearCache()
  expect(ui.showDialog).toHaveBeenCalledTimes(questions)
  expect(memoryPhone.toasts).toEqual(['已清除所有缓存'])

  clearing.clearAllCache.mockClear()
  for (let confirmed = 0; confirmed < questions; confirmed++) {
    ui.showDialog.mockReset().mockResolvedValue(0)
    for (let answer = 0; answer < confirmed; answer++) ui.showDialog.mockResolvedValueOnce(1)
    await clearCache()
  }
  expect(clearing.clearAllCache).not.toHaveBeenCalled()
})
