import { expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { EventUtil } from '@/app/events'
import { http, installRequestLayer } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import type { CheckItemNode, MeasureRegistration } from '@/services/specialInspection'
import type { TaskRunner } from './acting'
import type { InspectionPage } from './inspection'
import { useMeasureDialog } from './measuring'
import type { ItemMeasurement } from './newestResult'

/** Whether the user chooses his own result when a colleague has measured the item, too. */
let isOwn = true
vi.mock('./newestResult', async (original) => ({
  ...(await original<object>()),
  useMeasurementMerging: () => (_place: unknown, _item: unknown, said: ItemMeasurement) =>
    Promise.resolve({ values: said, isOwn }),
}))

const itemOf = (InspectionCheckItemID: string) =>
  ({ obj: { InspectionCheckItemID, Score: 10 }, children: [] }) as unknown as CheckItemNode
const upload = (status: number, text = '') => ({ status, text, header: () => null })

it('a measurement whose upload failed is kept while another item is open; once sent, its photos are deleted from the phone', async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  installRequestLayer({ returnToLogin: () => Promise.resolve() })
  const calls: { PostContent: MeasureRegistration }[] = []
  http.defaults.adapter = (config) => {
    const request = JSON.parse(config.data as string) as (typeof calls)[0]
    if (request.PostContent.InspectionBatchMeasureDetailModel) calls.push(request)
    return Promise.resolve({ data: '{"State":1,"PostContent":null}', status: 200, statusText: '', headers: {}, config })
  }
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  Expansion.AliOSS.open = false
  shell.files.read = () => Promise.resolve(new Blob(['x']))
  shell.files.remove = vi.fn(() => Promise.resolve())
  shell.transfers.send = vi
    .fn(() => Promise.resolve(upload(200, '{"State":1,"PostContent":[{"Address":"a.jpg"}]}')))
    .mockResolvedValueOnce(upload(0))

  let openClass = 'walls'
  const page = {
    currentClass: { value: {} },
    countScore: vi.fn(),
    scoredClass: () => ({ InspectionTemplateChildID: openClass }),
    noteRefusal: vi.fn(),
  }
  const act = ((task) => task(() => undefined).catch(() => undefined)) as TaskRunner
  const { open, confirm, entries, hasWork } = useMeasureDialog(page as unknown as InspectionPage, act)
  const [wall, floor] = [itemOf('wall'), itemOf('floor')] as const
  const shown = () => [entries.countNumber, entries.burstNumber, entries.measureImgList.length]

  open(wall)
  Object.assign(entries, { countNumber: '20', burstNumber: '3', measureImgList: [{ source: '_doc/wall.jpg' }] })
  await confirm()
  open(wall)
  expect(shown()).toEqual(['20', '3', 1])
  entries.burstNumber = ''
  expect(hasWork()).toBe(true)
  entries.burstNumber = '3'
  open(floor)
  expect(shown()).toEqual(['', '', 0])
  open(wall)
  expect(shown()).toEqual(['20', '3', 1])
  const sending = confirm()
  openClass = 'floors'
  await sending
  expect(calls[0]!.PostContent.InspectionBatchMeasureDetailModel.InspectionTemplateChildID).toBe('walls')
  expect([wall.Score, wall.Imgs]).toEqual([8.5, [{ FileUrl: 'a.jpg', Number: 0 }]])
  await vi.waitUntil(() => vi.mocked(shell.files.remove).mock.calls.length)
  expect(shell.files.remove).toHaveBeenCalledWith('_doc/wall.jpg')
  open(floor)
  open(wall)
  expect(shown()).toEqual(['20', '', 1])
  entries.burstNumber = '4'
  entries.measureImgList.push({ source: '_doc/second.jpg' })
  await confirm()
  expect(calls[1]!.PostContent.InspectionBatchMeasureImgList.map(({ FileUrl }) => FileUrl)).toEqual(['a.jpg', 'a.jpg'])
})

it('while an item is being sent its fields are blocked, and the next item is kept but not sent', async () => {
  const act = vi.fn<TaskRunner>((task) => Promise.resolve(void task(() => undefined)))
  const { open, confirm, entries, busy } = useMeasureDialog(
    { currentClass: { value: {} }, scoredClass: () => ({}), countScore: vi.fn() } as unknown as InspectionPage,
    act,
  )
  const [wall, floor] = [itemOf('wall'), itemOf('floor')] as const
  const measure = (node: CheckItemNode) => {
    open(node)
    Object.assign(entries, { countNumber: '20', burstNumber: '3' })
    return confirm()
  }
  let answer = () => {}
  http.defaults.adapter = (config) =>
    new Promise((resolve) => {
      answer = () =>
        resolve({ data: '{"State":1,"PostContent":null}', status: 200, statusText: '', headers: {}, config })
    })
  await measure(wall)
  expect(busy.value).toBe(true)
  await measure(floor)
  expect([busy.value, entries.burstNumber, act.mock.calls.length]).toEqual([false, '3', 1])
  answer()
  await vi.waitUntil(() => wall.Total)
  expect([entries.countNumber, entries.burstNumber]).toEqual(['20', '3'])
})

it('when the user keeps the measurement of a colleague, nothing is sent and the results are read again', async () => {
  isOwn = false
  const loadResults = vi.fn()
  const ask = vi.fn(() => Promise.reject(new Error('sent')))
  http.defaults.adapter = ask
  const act = ((task) => task(() => undefined)) as TaskRunner
  const page = { currentClass: { value: {} }, scoredClass: () => ({}), loadResults } as unknown as InspectionPage
  const { open, confirm, entries } = useMeasureDialog(page, act)
  open(itemOf('wall'))
  Object.assign(entries, { countNumber: '20', burstNumber: '3' })
  await confirm()
  expect(loadResults).toHaveBeenCalledOnce()
  expect(ask).not.toHaveBeenCalled()
})
