import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { NativeUI } from '@/native/ui'
import { useCostEntryChooser } from './costEntries'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

beforeEach(() => memoryPhone.reset())

it('a tap loads the entries again if loading has failed, and later taps reuse them', async () => {
  const entries = [{ ParameterExtName: '进度款' }]
  const shown = vi.spyOn(NativeUI, 'showList').mockResolvedValue(null)
  post
    .mockRejectedValueOnce(new Error('cut'))
    .mockRejectedValueOnce(new Error('cut'))
    .mockResolvedValue({ PostContent: entries })
  const choose = useCostEntryChooser('款项类型')
  await choose()
  expect([shown.mock.calls, memoryPhone.toasts]).toEqual([[], Array(2).fill('获取款项类型失败')])
  await Promise.all([choose(), choose()])
  await choose()
  expect([shown.mock.calls, post.mock.calls.length]).toEqual([Array(2).fill([entries, 'ParameterExtName']), 3])
})
