import { beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { useSettlementListSettings } from './listSettings'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

beforeEach(() => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})
const cut = () => post.mockRejectedValueOnce(new Error('cut'))
const answer = (...rows: object[]) => post.mockResolvedValueOnce({ PostContent: rows })

it('reading the time limit fails until the settlement types have been read, too', async () => {
  const { types, limit } = useSettlementListSettings()
  answer({ Value: '3' })
  answer({ Value: '1' })
  for (let tries = 0; tries < 2; tries++) {
    cut()
    await expect(limit()).rejects.toThrow('cut')
  }
  answer({ ParameterExtID: 'type' })
  expect([await limit(), await limit()]).toEqual(Array(2).fill({ Deadline: 3, WorkDayEnum: 1 }))
  expect([types.value, post.mock.calls.length]).toEqual([[{ ParameterExtID: 'type' }], 5])
})

it('a time limit that is not JSON throws an error', async () => {
  answer({ Value: '三天' })
  await expect(useSettlementListSettings().limit()).rejects.toThrow('no JSON')
})
