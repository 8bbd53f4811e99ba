import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import * as album from '@/native/photos/album'
import { NativeUI } from '@/native/ui'
import {
  MATERIAL_TRACK_TYPE,
  materialArrivalDrafts,
  type MaterialAcceptanceRecord,
} from '@/services/materialAcceptance'
import {
  addReceivedQuantities,
  MATERIAL_ACCEPTANCE_EDIT_KEY,
  type ShownMaterialBatch,
  useMaterialBatch,
} from './materialRecord'
import { useLaboratoryResultForm } from './testResult'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: { id: 'm', call: 'changed', parent: 'list' } }) }))

function answerWith(content: () => object) {
  http.defaults.adapter = (config) =>
    Promise.resolve({
      data: JSON.stringify({ State: 1, PostContent: content() }),
      status: 200,
      statusText: '',
      headers: {},
      config,
    })
}

it('the history of a batch is sorted by time, and a step without a time comes first', async () => {
  const track = (CreaterName: string, CreateTime: string | null) => ({
    TrackingModel: { CreaterName, CreateTime },
    ImageList: null,
  })
  const TrackList = [
    track('last', '2026/12/24 10:00:00'),
    track('first', '2026-12-23T10:00:00'),
    track('timeless', null),
  ]
  answerWith(() => ({ MaterialAcceptanceModel: { Status: 4 }, ItemList: null, TrackList }))
  const scope = effectScope()
  const { detail } = scope.run(useMaterialBatch)!
  await vi.waitFor(() =>
    expect(detail.data?.history.map(({ author }) => author)).toEqual(['timeless', 'first', 'last']),
  )
  scope.stop()
})

it('going back while the batch reloads after a step refreshes the list', async () => {
  const list = memoryPhone.create({ id: 'list', address: '_www/application/index.html#/list' })
  const scope = effectScope()
  const { detail } = scope.run(useMaterialBatch)!
  await vi.waitFor(() => expect([detail.data?.model.Status, detail.loading]).toEqual([4, false]))
  pressBack()
  expect(list.calls).toEqual([])
  http.defaults.adapter = () => new Promise(() => undefined)
  EventUtil.trigger(MATERIAL_ACCEPTANCE_EDIT_KEY)
  await vi.waitFor(() => expect(detail.loading).toBe(true))
  pressBack()
  expect(list.calls).toEqual([['EventUtil.trigger', 'changed', undefined]])
  scope.stop()
})

const { ARRIVED, SENT_BACK } = MATERIAL_TRACK_TYPE

it.each([
  ['a new batch starts with the planned quantities, even if the server sends 0', [], [0, null], [32.5, 32.5]],
  ['a batch that was sent back keeps what was counted', [ARRIVED, SENT_BACK], [31.8, 0], [31.8, 0]],
  ['a batch of which nothing had come keeps its 0, unlike a line added since', [ARRIVED], [0, null], [0, 32.5]],
])('%s', (_, steps, stored, shown) => {
  const record = {
    MaterialAcceptanceModel: { Status: 1 },
    ItemList: [{ IsDeleted: true }, ...stored.map((ReceiptNumber) => ({ EntryNumber: 32.5, ReceiptNumber }))],
    TrackList: steps.map((MaterialAcceptanceType) => ({ TrackingModel: { MaterialAcceptanceType } })),
  } as unknown as MaterialAcceptanceRecord
  expect(addReceivedQuantities(record).map(({ ReceiptNumber }) => ReceiptNumber)).toEqual(shown)
})

it('counted quantities stay when the batch is reloaded', async () => {
  let planned = 36
  answerWith(() => ({
    MaterialAcceptanceModel: { MaterialAcceptanceID: 'm', Status: 1 },
    ItemList: ['sand', 'steel'].map((MaterialAcceptanceItemID) => ({ MaterialAcceptanceItemID, EntryNumber: planned })),
  }))
  const scope = effectScope()
  const { detail } = scope.run(useMaterialBatch)!
  const received = () => detail.data?.items.map(({ ReceiptNumber }) => ReceiptNumber)
  await vi.waitFor(() => expect(received()).toEqual([36, 36]))
  detail.data!.items[0]!.ReceiptNumber = 30
  planned = 40
  detail.reload()
  await vi.waitFor(() => expect(received()).toEqual([30, 40]))
  scope.stop()
})

it('the draft of an arrival that a colleague has confirmed is dropped, and its photos move to the album', async () => {
  const photo = { source: '_doc/steel.jpg' }
  const draft = { MaterialAcceptanceID: 'm', Content: '', pics: [photo], imgTree: [] }
  vi.spyOn(materialArrivalDrafts, 'find').mockResolvedValue([draft, { ...draft, MaterialAcceptanceID: 'other' }])
  const drop = vi.spyOn(materialArrivalDrafts, 'drop').mockResolvedValue(undefined)
  const move = vi.spyOn(album, 'movePhotosToAlbum').mockResolvedValue(undefined)
  let Status = 1
  answerWith(() => ({ MaterialAcceptanceModel: { MaterialAcceptanceID: 'm', Status }, ItemList: [] }))
  const scope = effectScope()
  const { detail } = scope.run(useMaterialBatch)!
  await vi.waitFor(() => expect(detail.data).toBeTruthy())
  expect(drop).not.toHaveBeenCalled()
  Status = 2
  detail.reload()
  await vi.waitFor(() => expect(drop).toHaveBeenCalledOnce())
  expect(move).toHaveBeenCalledExactlyOnceWith([photo])
  scope.stop()
})

it('going back from a test report with photos asks first, and stays on the page if the user wants to', async () => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
  const close = vi.spyOn(shell.views.current(), 'close').mockReturnValue(undefined)
  const scope = effectScope()
  const { form } = scope.run(() => {
    useMaterialBatch()
    return useLaboratoryResultForm(
      () => ({ model: { MaterialAcceptanceID: 'm' } }) as ShownMaterialBatch,
      () => undefined,
    )
  })!
  await vi.waitFor(() => expect(form.ready).toBe(true))
  form.values.pics.push({ source: '_doc/report.jpg' })
  pressBack()
  await Promise.resolve()
  expect([ask.mock.calls.length, close.mock.calls.length]).toEqual([1, 0])
  ask.mockResolvedValue(0)
  pressBack()
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce())
  scope.stop()
})
