import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import * as service from '@/services/informationCollection'
import { useFillForm } from './fillForm'

vi.mock('@/services/informationCollection', async (original) => ({
  ...await original<object>(), InfoGetFillSave: vi.fn(), buildRows: () => [], findMistake: () => null, submission: () => [],
  taskParts: () => Promise.resolve({ saved: [], units: [], columns: [] }),
}))
vi.mock('@/services/informationCollection/draft', () => ({
  readDraft: () => Promise.resolve({ changes: [] }), dropChanges: () => Promise.resolve(), removeDraft: () => Promise.resolve(),
}))

const { BACK_BUTTON, REFRESH_LIST } = EventUtil.ENUMS
const closed = vi.fn()
let scope: EffectScope
beforeEach(() => {
  memoryPhone.reset()
  vi.clearAllMocks()
  EventUtil.setDefaultHandler(BACK_BUTTON, closed)
  scope = effectScope()
})
afterEach(() => scope.stop())

it.each([
  ['are on their way', () => new Promise<never>(() => {})],
  ['may have arrived', () => Promise.reject(new Error('cut'))],
])('whoever goes back while his answers %s finds the task as the server has it', async (_, answer) => {
  vi.mocked(service.InfoGetFillSave).mockImplementation(answer)
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  const task = { InfoGetTaskID: 't', InfoGetTemplateID: 'm', FillEimension: 1, opener: 'tasks' }
  const { submit } = scope.run(() => useFillForm(task))!
  void submit()
  await new Promise((resolve) => setTimeout(resolve, 10))
  EventUtil.trigger(BACK_BUTTON)
  await vi.waitUntil(() => closed.mock.calls.length)
  expect([closed.mock.calls.length, tell.mock.calls]).toEqual([1, [['tasks', REFRESH_LIST]]])
})
