import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { ProblemTrackingService } from '@/services/checkProblems'
import { refusedEntry } from '@/services/houseProblems'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useStepForm } from './stepForm'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

const file = '_doc/photos/wall.jpg'

it.each([
  ['of the inspections', 't_local_refused_tracking', 'ProblemTrackingType', { source: file, target: file }],
  ['in a home', 't_local_refused_customer_tracking', 'HomeProblemTrackingType', file],
])('whoever replies anew to a problem %s has what was turned down before him', async (_, table, kind, photo) => {
  const steps = [
    { saveLocalTime: 'first', [kind]: '3', Content: '已修' },
    { saveLocalTime: 'newest', [kind]: '3', Content: '已修补，见照片' },
    { saveLocalTime: 'other kind', [kind]: '2', Content: '明天修' },
  ]
  const rows = steps.map((step) => ({ ...step, CheckProblemID: 'p', pics: [photo], refusal: '已重新指派' }))
  await DBUtils.saveRecords(table, 'saveLocalTime', rows)
  const left = async () =>
    (await DBUtils.sql.select<{ saveLocalTime: string }>(table)).map(({ saveLocalTime }) => saveLocalTime)

  const send = vi.fn(() => Promise.resolve()).mockRejectedValueOnce(new Error('cut'))
  const refused = () =>
    table.includes('customer') ? refusedEntry('p', 3) : ProblemTrackingService.refusedStep('p', '3')
  const form = effectScope().run(() => useStepForm({ title: '整改回复', noPhoto: '必须上传照片', refused, send }))!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  expect(form.values).toMatchObject({ Content: '已修补，见照片', pics: [{ source: file, target: file }] })

  await form.submit()
  expect(await left()).toHaveLength(3)
  await form.submit()
  expect([send.mock.calls.length, await left()]).toEqual([2, ['first', 'other kind']])
})
