import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { ChangedByOthersError } from '@/sync/seen'
import { type RecordStepValues, useRecordStepForm } from './seenForm'

vi.mock('vue-router', () => ({ useRoute: () => ({ path: '/reply', query: { seen: 'first' } }) }))

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

it('when another user was faster, the form shows his step, keeps its text, and can be sent again as a new step', async () => {
  const news = { id: 'refusal', kind: { text: '不同意销项' }, CreaterName: '陈立群', CreateTime: '2026/03/02 10:00:00' }
  const send = vi
    .fn<(values: RecordStepValues) => Promise<unknown>>()
    .mockRejectedValueOnce(new ChangedByOthersError({ ...news, text: '仍有渗漏' }))
    .mockResolvedValue({})
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const values = { saveLocalTime: 'key', Content: '已修好' }
  const [overtaken, done] = [vi.fn(), vi.fn()]
  const form = scope.run(() => useRecordStepForm({ values, send, overtaken, done }))!
  await vi.waitUntil(() => form.ready)
  await form.submit()
  expect(form.news.value).toMatchObject({ author: '陈立群', text: '仍有渗漏' })
  expect([overtaken.mock.calls.length, done.mock.calls.length, memoryPhone.toasts]).toEqual([
    1,
    0,
    ['陈立群已于03-02 10:00不同意销项'],
  ])
  await form.submit()
  const [first, second] = send.mock.calls.map(([sent]) => sent)
  expect(first).toEqual({ ...values, seen: 'first' })
  expect(second).toMatchObject({ Content: '已修好', seen: 'refusal' })
  expect(second!.saveLocalTime).not.toBe('key')
  expect(done).toHaveBeenCalledWith('sent')
})
