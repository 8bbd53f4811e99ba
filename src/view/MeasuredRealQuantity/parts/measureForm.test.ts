import { shell } from '@shell'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { type LocalMeasure, MeasureService } from '@/services/measuredQuantity'
import { updatePassRate } from '@/services/measuredQuantity/form'
import { useMeasureForm } from './measureForm'

const showDialog = vi.hoisted(() => vi.fn())
const query = vi.hoisted((): { MeasureID?: string; saveLocalTime?: string } => ({ MeasureID: 'm' }))
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog, showWaiting: () => ({ close: () => Promise.resolve() }) } }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

const { BACK_BUTTON } = EventUtil.ENUMS
const closed = vi.fn()
let scope: EffectScope

beforeEach(async () => {
  memoryPhone.reset()
  vi.clearAllMocks()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.setDefaultHandler(BACK_BUTTON, closed)
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  scope = effectScope()
  vi.spyOn(MeasureService, 'GetListMeasureItem').mockResolvedValue(
    ['a', 'b'].map((MeasureItemID) => ({ MeasureItemID, MeasureItemName: MeasureItemID, ParentID: 'item' }) as never),
  )
  vi.spyOn(MeasureService, 'GetSingleDetails').mockResolvedValue({
    MeasureModel: { MeasureID: 'm', MeasureItemID: 'item', BuildingName: '3#', FloorName: '5' } as never,
    ImgFileList: [],
    MeasureDetailList: [
      {
        MeasureDetailID: 'd',
        MeasureID: 'm',
        MeasureItemID: 'a',
        MeasureItemName: 'a',
        Total: 10,
        Burst: 1,
        PassRate: 0.9,
      },
      // The server leaves out the pass rate of a sub-item without points.
      { MeasureDetailID: 'e', MeasureID: 'm', MeasureItemID: 'b', MeasureItemName: 'b', Total: 0, Burst: 0 } as never,
    ],
  })
})
afterEach(() => {
  scope.stop()
  vi.restoreAllMocks()
})

/** Opens the form for the record or draft that `query` names. */
async function openForm() {
  const { form } = scope.run(() => useMeasureForm(1))!
  await vi.waitUntil(() => form.ready)
  return form
}

/** Opens the form for a floor of which the phone knows no record. */
async function openNewForm() {
  delete query.MeasureID
  onTestFinished(() => void Object.assign(query, { MeasureID: 'm' }))
  await DBUtils.saveRecords('t_measureItem', 'MeasureItemID', { MeasureItemID: 'a', ParentID: 'item', Level: 2 })
  const selection = {
    selectRoomArr: { FloorID: '5', BuildingUnitID: 'u' },
    selectMeasureItem: { MeasureItemID: 'item' },
  }
  NativeUtil.session('selectQuantity', JSON.stringify(selection))
  return openForm()
}

const drafts = () => DBUtils.sql.select<LocalMeasure>('t_local_quantity')

/** Closes the form and opens the draft that it has saved. */
async function openDraft() {
  scope.stop()
  Object.assign(query, { saveLocalTime: String((await drafts())[0]!.saveLocalTime) })
  onTestFinished(() => void delete query.saveLocalTime)
  scope = effectScope()
  return openForm()
}

/** Answers requests by the name of their action, others with null. Returns the contents of the requests. */
function serve(answers: Record<string, unknown>) {
  const calls: Record<string, LocalMeasure> = {}
  http.defaults.adapter = (config) => {
    const action = config.url!.split('/').pop()!
    calls[action] = (JSON.parse(config.data as string) as { PostContent: LocalMeasure }).PostContent
    const data = JSON.stringify({ State: 1, PostContent: answers[action] ?? null })
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  return calls
}

const storeSubItems = async () => {
  const items = (await MeasureService.GetListMeasureItem()).map((item) => ({ ...item, Level: 2 }))
  await DBUtils.saveRecords('t_measureItem', 'MeasureItemID', items)
}

it('going back saves changed counts as a draft, even a row with only one of its two counts', async () => {
  const { values } = await openForm()
  values.rows[1]!.Total = 5
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  await storeSubItems()
  const { rows } = (await openDraft()).values
  expect(rows.map(({ Total, Burst }) => [Total, Burst])).toEqual([
    [10, 1],
    [5, ''],
  ])
  pressBack()
  expect([closed.mock.calls.length, showDialog.mock.calls.length]).toEqual([2, 0])
})

it('replacing a stored record asks the user first, and names missing counts only after he has agreed', async () => {
  const save = vi.spyOn(MeasureService, 'SaveMeasure').mockResolvedValue({} as never)
  const form = await openForm()
  showDialog.mockResolvedValueOnce(0).mockResolvedValue(1)
  form.values.rows[1]!.Total = 5
  await form.submit()
  expect(memoryPhone.toasts).toEqual([])
  await form.submit()
  expect(memoryPhone.toasts).toEqual(['请填写完整！'])
  form.values.rows[1]!.Total = ''
  await form.submit()
  expect([save.mock.calls.length, memoryPhone.toasts.at(-1)]).toEqual([1, '上传数据成功!'])
})

it('going back while the record is being sent reloads the pages that show it', async () => {
  vi.spyOn(MeasureService, 'SaveMeasure').mockReturnValue(new Promise(() => {}))
  const tell = vi.spyOn(NativeUtil, 'triggerIn')
  const form = await openForm()
  showDialog.mockResolvedValueOnce(1).mockResolvedValueOnce(0)
  void form.submit()
  await vi.waitUntil(() => form.busy)
  await new Promise((resolve) => setTimeout(resolve))
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect([closed.mock.calls.length, tell.mock.calls.at(-1)]).toEqual([
    1,
    ['index', EventUtil.ENUMS.REFRESH_LIST, undefined],
  ])
})

it('replacing a stored record keeps the counts and photos that a colleague has added since it was opened', async () => {
  const form = await openForm()
  const stored = await MeasureService.GetSingleDetails('m')
  vi.spyOn(MeasureService, 'GetSingleDetails').mockResolvedValue({
    ...stored,
    ImgFileList: [{ FileUrl: 'hers.jpg' }],
    MeasureDetailList: [
      stored.MeasureDetailList[0]!,
      { ...stored.MeasureDetailList[1]!, Total: 7, Burst: 2, PassRate: 5 / 7 },
    ],
  })
  const save = vi.spyOn(MeasureService, 'SaveMeasure').mockResolvedValue(undefined as never)
  showDialog.mockResolvedValue(1)
  Object.assign(form.values.rows[0]!, { Total: 12 })
  updatePassRate(form.values.rows[0]!)
  await form.submit()
  expect(save.mock.lastCall![0]).toMatchObject({
    MeasureDetailList: [
      { Total: 12, Burst: 1 },
      { Total: 7, Burst: 2 },
    ],
    ImgFileList: [{ FileUrl: 'hers.jpg' }],
  })
})

it('sending a draft of a stored record keeps the corrections that a colleague has made since', async () => {
  const stored = await MeasureService.GetSingleDetails('m')
  const [a, b] = [stored.MeasureDetailList[0]!, { ...stored.MeasureDetailList[1]!, Total: 5, PassRate: 1 }]
  vi.spyOn(MeasureService, 'GetSingleDetails').mockResolvedValue({ ...stored, MeasureDetailList: [a, b] })
  const { values } = await openForm()
  Object.assign(values.rows[0]!, { Total: 20 })
  updatePassRate(values.rows[0]!)
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)

  const MeasureModel = { ...stored.MeasureModel, Description: 'hers' }
  const calls = serve({
    List: [MeasureModel],
    GetSingleDetails: { ...stored, MeasureModel, MeasureDetailList: [a, { ...b, Total: 8 }] },
  })
  await storeSubItems()
  const form = await openDraft()
  showDialog.mockResolvedValue(1)
  await form.submit()
  expect(calls.Save).toMatchObject({
    MeasureModel: { Description: 'hers' },
    MeasureDetailList: [{ Total: 20 }, { Total: 8 }],
  })
  expect(calls.Save).not.toHaveProperty('seen')
})

it('a draft keeps the counts of sub-items that are missing on the phone', async () => {
  const { values } = await openForm()
  for (const row of values.rows) updatePassRate(Object.assign(row, { Total: 20, Burst: 0 }))
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  const [known] = await MeasureService.GetListMeasureItem()
  await DBUtils.saveRecords('t_measureItem', 'MeasureItemID', { ...known, Level: 2 })
  const { rows } = (await openDraft()).values
  expect(rows.map(({ MeasureItemID, Total }) => [MeasureItemID, Total])).toEqual([
    ['a', 20],
    ['b', 20],
  ])
})

it("a new record asks before it replaces a colleague's, and becomes a draft if the server can't be asked for that record", async () => {
  const save = vi.spyOn(MeasureService, 'SaveMeasure').mockResolvedValue(null)
  http.defaults.adapter = () => Promise.reject(new Error('line broken'))
  const { values, submit } = await openNewForm()
  updatePassRate(Object.assign(values.rows[0]!, { Total: 20, Burst: 0 }))
  await submit()
  expect([memoryPhone.toasts.at(-1), save.mock.calls.length]).toEqual(['已保存为草稿', 0])

  const hers = { ...values.model, MeasureID: 'hers' }
  serve({ List: [hers], GetSingleDetails: { MeasureModel: hers, MeasureDetailList: [], ImgFileList: [] } })
  const draft = await openDraft()
  showDialog.mockResolvedValueOnce(0).mockResolvedValueOnce(1)
  await draft.submit()
  expect([save.mock.calls.length, (await drafts()).length]).toEqual([0, 1])
  await draft.submit()
  expect([save.mock.calls.length, (await drafts()).length]).toEqual([1, 0])
})

it("a sub-item that is emptied after a lost response disappears from the server's record; a colleague's sub-item stays", async () => {
  const { values, submit } = await openNewForm()
  await storeSubItems()
  const [a, b] = ['a', 'b'].map((MeasureItemID) => ({ MeasureItemID, MeasureItemName: '', Total: 9, Burst: 0 }))
  Object.assign(values, { rows: [a, b].map((row) => ({ ...row, PassRate: 1 })) })
  vi.spyOn(MeasureService, 'SaveMeasure').mockRejectedValueOnce(new Error('line broken'))
  serve({})
  await submit()

  const MeasureModel = { ...values.model, MeasureID: 'm' }
  const MeasureDetailList = [a, b, { ...a, MeasureItemID: 'hers' }]
  const calls = serve({ List: [MeasureModel], GetSingleDetails: { MeasureModel, MeasureDetailList, ImgFileList: [] } })
  const draft = await openDraft()
  Object.assign(draft.values.rows[1]!, { Total: '', Burst: '', PassRate: '' })
  showDialog.mockResolvedValue(1)
  await draft.submit()
  expect(calls.Save!.MeasureDetailList.map(({ MeasureItemID }) => MeasureItemID)).toEqual(['a', 'hers'])
})

it('going back asks before it discards input without a pass rate, but not from an empty form', async () => {
  const { values } = await openNewForm()
  showDialog.mockResolvedValueOnce(1)
  values.rows[0]!.Total = 5
  pressBack()
  await vi.waitUntil(() => showDialog.mock.settledResults.length)
  expect(closed).not.toHaveBeenCalled()
  values.rows[0]!.Total = ''
  pressBack()
  expect([closed.mock.calls.length, showDialog.mock.calls.length]).toEqual([1, 1])
})
