import { expect, it, vi } from 'vitest'
import { useListSettings } from './listSettings'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const cut = () => post.mockRejectedValueOnce(new Error('cut'))
const answer = (...rows: object[]) => post.mockResolvedValueOnce({ PostContent: rows })

it('keeps the list back until its types are there, but not for ever', async () => {
  const { types, limit } = useListSettings()
  answer({ Value: '3' })
  answer({ Value: '1' })
  cut()
  await expect(limit()).rejects.toThrow('cut')
  cut()
  expect([await limit(), types.value]).toEqual([{ Deadline: 3, WorkDayEnum: 1 }, undefined])
  answer({ ParameterExtID: 'type' })
  await limit()
  await limit()
  expect([types.value, post.mock.calls.length]).toEqual([[{ ParameterExtID: 'type' }], 5])
})

it('a limit that is no JSON fails, and the list that is begun anew does without it', async () => {
  const { limit } = useListSettings()
  answer({ Value: '三天' })
  await expect(limit()).rejects.toThrow('no JSON')
  answer({ Value: '三天' })
  answer()
  expect(await limit()).toEqual({})
})
