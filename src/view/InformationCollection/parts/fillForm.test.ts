import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import * as service from '@/services/informationCollection'
import { saveCollectionDraft } from '@/services/informationCollection/draft'
import { useCollectionAnswersForm } from './fillForm'

vi.mock('@/services/informationCollection', async (original) => ({
  ...(await original<object>()),
  InfoGetFillSave: vi.fn(),
  createCollectionFormRows: vi.fn(() => []),
  findIncompleteCollectionRow: () => null,
  collectionRowsToSubmit: () => [],
  readCollectionFormParts: () => Promise.resolve({ saved: [], units: [], columns: [] }),
}))
vi.mock('@/services/informationCollection/draft', () => ({
  readCollectionDraft: () => Promise.resolve({ changes: [] }),
  deleteChangedCollectionUnits: () => Promise.resolve(),
  saveCollectionDraft: vi.fn(() => Promise.resolve()),
  saveChangedCollectionUnits: () => Promise.resolve(),
  deleteCollectionDraft: () => Promise.resolve(),
}))

const task = { InfoGetTaskID: 't', InfoGetTemplateID: 'm', FillEimension: 1, opener: 'tasks' }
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
  ['are being sent', () => new Promise<never>(() => {})],
  ['may have arrived', () => Promise.reject(new Error('cut'))],
])('if the user goes back while his answers %s, the list of tasks reloads', async (_, answer) => {
  vi.mocked(service.InfoGetFillSave).mockImplementation(answer)
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(0)
  const tell = vi.spyOn(NativeUtil, 'triggerIn').mockReturnValue(undefined)
  const { submit } = scope.run(() => useCollectionAnswersForm(task))!
  void submit()
  await new Promise((resolve) => setTimeout(resolve, 10))
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect([closed.mock.calls.length, tell.mock.calls]).toEqual([1, [['tasks', REFRESH_LIST, undefined]]])
})

it('"取消" asks once more before changed answers are lost', async () => {
  vi.mocked(service.createCollectionFormRows).mockReturnValueOnce([{} as service.FillRow])
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValueOnce(0).mockResolvedValueOnce(1).mockResolvedValue(0)
  const { loader, noteChange } = scope.run(() => useCollectionAnswersForm(task))!
  await vi.waitUntil(() => loader.data)
  noteChange(loader.data![0]!)
  pressBack()
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
  await Promise.resolve()
  expect(closed).not.toHaveBeenCalled()
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect(ask).toHaveBeenCalledTimes(4)
})

it('going back asks nothing unless an answer has changed', async () => {
  vi.mocked(service.createCollectionFormRows).mockReturnValueOnce([{} as service.FillRow])
  const ask = vi.spyOn(NativeUI, 'showDialog').mockReset().mockResolvedValue(1)
  const { loader, noteChange } = scope.run(() => useCollectionAnswersForm(task))!
  await vi.waitUntil(() => loader.data)
  pressBack()
  expect([closed.mock.calls.length, ask.mock.calls.length]).toEqual([1, 0])
  noteChange(loader.data![0]!)
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length === 2)
  expect(saveCollectionDraft).toHaveBeenCalledOnce()
})
