import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { AxiosError } from 'axios'
import { type EffectScope, effectScope, nextTick, shallowRef } from 'vue'
import { pressBack } from '@/app/backKey'
import { EventUtil, type NetworkState } from '@/app/events'
import { exposeLoginEndHandlers } from '@/app/loginEnd'
import { UploadFailure, UploadRefusal } from '@/app/objectStorage/failure'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { useMistakeMark } from './attention'
import type { DraftOptions } from './draft'
import { type FormOptions, useForm } from './form'
import {
  refusalReasonUnlessUnreachable,
  textUnlessRefusedOrPhotosLost,
  textUnlessRefused,
  refusalReasonOrText,
} from '../failure'
import { UserError } from '@/utils/userError'

const ui = vi.hoisted(() => ({ showDialog: vi.fn(), showWaiting: vi.fn() }))
vi.mock('@/native/ui', () => ({ NativeUI: ui }))

const { NETWORK, ENUMS } = EventUtil
const blank = { photos: [] as string[], place: '' }
type Values = typeof blank

let scope: EffectScope
const closed = vi.fn()
const done = vi.fn()

beforeEach(() => {
  memoryPhone.reset()
  vi.clearAllMocks()
  ui.showDialog.mockReset()
  ui.showWaiting.mockReturnValue({ setText: vi.fn(), close: () => Promise.resolve() })
  NETWORK.NOW = NETWORK.WIFI
  scope = effectScope()
  EventUtil.setDefaultHandler(ENUMS.BACK_BUTTON, closed)
})
afterEach(() => scope.stop())

const settle = () => new Promise((resolve) => setTimeout(resolve))

async function openForm(options: Partial<FormOptions<Values>> = {}) {
  const form = scope.run(() => useForm<Values>({ values: blank, send: () => Promise.resolve(), done, ...options }))!
  await settle()
  return form
}

it.each<[string, Partial<FormOptions<Values>>, boolean]>([
  ["the server's record", { newest: { read: () => Promise.resolve(blank) } }, true],
  ['a draft of the phone', {}, false],
])('whether a waiting layer covers the form while it loads %s', async (_, options, isCovered) => {
  vi.useFakeTimers()
  scope.run(() =>
    useForm<Values>({ values: blank, send: vi.fn(), loadRecord: () => new Promise(() => {}), ...options }),
  )
  await vi.advanceTimersByTimeAsync(500)
  vi.useRealTimers()
  expect(ui.showWaiting.mock.calls).toEqual(isCovered ? [['']] : [])
})

const save = vi.fn(() => Promise.resolve())
const remove = vi.fn(() => Promise.resolve())

const draftWith = (options: Partial<DraftOptions<Values>> = {}): DraftOptions<Values> => ({
  save,
  remove,
  checks: [[({ photos }: Values) => photos.length, '至少一张照片']],
  onLeave: 'ask',
  ...options,
})

describe('sending a form', () => {
  it('starts when every check holds; otherwise the first that fails shows its message', async () => {
    const send = vi.fn(() => Promise.resolve())
    const form = await openForm({
      send,
      checks: [
        [({ photos }) => photos.length, '请拍照'],
        [({ place }) => place, '请选择部位'],
      ],
    })
    await form.submit()
    form.values.photos.push('a.jpg')
    await form.submit()
    expect([memoryPhone.toasts, send.mock.calls]).toEqual([['请拍照', '请选择部位'], []])
    form.values.place = '3号楼'
    await form.submit()
    expect(send).toHaveBeenCalledExactlyOnceWith({ photos: ['a.jpg'], place: '3号楼' }, expect.any(Function), {
      photos: [],
      place: '',
    })
    expect(done).toHaveBeenCalledExactlyOnceWith('sent')
  })

  it.each([
    ['after a refusal, a step has a new key', 2, true, false],
    ['after an error of the server, a step keeps its key', 255, true, true],
    ['after a refusal, a new record keeps its key', 2, undefined, true],
  ])('again %s', async (_, state, renewsKeyAfterRefusal, isKept) => {
    const values = { ...blank, saveLocalTime: 'first' }
    const send = vi
      .fn<(sent: typeof values) => Promise<unknown>>()
      .mockRejectedValueOnce(new Error('cut'))
      .mockRejectedValueOnce(refusal(state, '陈立群已于03/02 12:00不同意销项，本次修改未保存'))
      .mockResolvedValue(null)
    const form = scope.run(() => useForm({ values, send, renewsKeyAfterRefusal }))!
    await settle()
    for (let time = 0; time < 3; time++) await form.submit()
    const keys = send.mock.calls.map(([sent]) => sent.saveLocalTime)
    expect([keys[1], keys[2] === 'first']).toEqual(['first', isKept])
  })

  it('asks the user to confirm after the checks, and stops if he declines', async () => {
    const send = vi.fn(() => Promise.resolve())
    const confirmSending = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true)
    const form = await openForm({ send, confirmSending, checks: [[({ place }) => place, '请选择部位']] })
    await form.submit()
    expect(confirmSending).not.toHaveBeenCalled()
    form.values.place = '3号楼'
    await form.submit()
    expect(send).not.toHaveBeenCalled()
    await form.submit()
    expect(send).toHaveBeenCalledOnce()
  })

  it('happens once, however often the button is tapped, also while the page is closing', async () => {
    const send = vi.fn(settle)
    const form = await openForm({ send })
    await Promise.all([form.submit(), form.submit()])
    await form.submit()
    expect(send).toHaveBeenCalledOnce()
  })

  it('does nothing while the initial record could not be loaded', async () => {
    const send = vi.fn(() => Promise.resolve())
    const form = await openForm({
      send,
      loadRecord: () => Promise.reject(new Error('unreadable')),
      loadFailure: '获取草稿失败',
    })
    await form.submit()
    expect([form.ready, form.failure, send.mock.calls]).toEqual([false, '获取草稿失败', []])
  })

  it('leaves the form open and filled when the request fails', async () => {
    const send = vi.fn(() => Promise.resolve()).mockRejectedValueOnce(new Error('timeout'))
    const form = await openForm({ send, draft: draftWith() })
    form.values.place = '3号楼'
    await form.submit()
    expect([form.values.place, memoryPhone.toasts, done.mock.calls]).toEqual(['3号楼', ['提交失败'], []])
    expect(remove).not.toHaveBeenCalled()
    await form.submit()
    expect(done).toHaveBeenCalledWith('sent')
  })

  const refusal = (State: number, Msg: string) => ({ data: { State, Msg } })
  it.each<[string, unknown, string[], number]>([
    ['a refusal, whose reason the request layer has shown', refusal(2, '单位已停用'), ['提交失败'], 0],
    ['another user who was faster', refusal(8, '周敏已作废问题'), ['周敏已作废问题'], 1],
    ['an unknown user who was faster', refusal(8, ''), ['提交失败'], 1],
    ['photos that did not arrive', new UploadFailure('cut'), ['提交失败'], 0],
  ])('shows a message about %s', async (_, failure, toasts, calls) => {
    const tooLate = vi.fn()
    const form = await openForm({ send: () => Promise.reject(failure as Error), onTooLate: tooLate })
    await form.submit()
    expect([memoryPhone.toasts, tooLate.mock.calls.length, done.mock.calls]).toEqual([toasts, calls, []])
  })

  it('shows the reason and the failure when another user was faster and the form has no `onTooLate`', async () => {
    const form = await openForm({ send: () => Promise.reject(refusal(8, '周敏已作废问题') as never) })
    await form.submit()
    expect(memoryPhone.toasts).toEqual(['周敏已作废问题', '提交失败'])
  })

  it.each<[string, typeof textUnlessRefused, unknown, string | undefined]>([
    ['a refusal, left to the request layer', textUnlessRefused, refusal(2, '单位已停用'), undefined],
    ['a refusal without a reason, not shown yet', textUnlessRefused, refusal(2, ''), '转派失败'],
    ['no response', textUnlessRefused, new Error('timeout'), '转派失败'],
    [
      'lost photos, where a refusal is left to the request layer',
      textUnlessRefusedOrPhotosLost,
      new UploadFailure('cut'),
      '当前网络状态较差，上传失败，请稍后再提交',
    ],
    [
      'a refused photo, whose reason the upload has shown',
      textUnlessRefusedOrPhotosLost,
      new UploadRefusal('存储空间已满', true),
      undefined,
    ],
    ['a refused photo, not shown yet', textUnlessRefusedOrPhotosLost, new UploadRefusal('文件已存在'), '转派失败'],
    ['a refusal with its reason', refusalReasonOrText, refusal(2, '单位已停用'), '单位已停用'],
    ['lost photos', refusalReasonOrText, new UploadFailure('cut'), '当前网络状态较差，上传失败，请稍后再提交'],
    ['no response', refusalReasonOrText, new Error('timeout'), '转派失败'],
    [
      'a server out of reach, left to the request layer',
      refusalReasonUnlessUnreachable,
      new AxiosError('Network Error', AxiosError.ERR_NETWORK),
      undefined,
    ],
    [
      'a server that breaks down',
      refusalReasonUnlessUnreachable,
      new AxiosError('Request failed with status code 502'),
      '转派失败',
    ],
  ])('shows the right failure text for %s', async (_, words, failure, toast) => {
    const form = await openForm({ send: () => Promise.reject(failure as Error), texts: { failed: words('转派失败') } })
    await form.submit()
    expect(memoryPhone.toasts).toEqual(toast ? [toast] : [])
  })

  it('shows a general message when neither the page nor the request layer has one', async () => {
    const form = await openForm({ send: () => Promise.reject(new Error('500')), texts: { failed: () => undefined } })
    await form.submit()
    expect(memoryPhone.toasts).toEqual(['操作没有完成，请重试'])
  })

  it('names the failed check until the user corrects the value', async () => {
    const form = await openForm({ checks: [[({ place }) => place, '请选择部位']] })
    await form.submit()
    expect(form.mistake?.[1]).toBe('请选择部位')
    form.values.place = '3号楼'
    expect(form.mistake).toBeUndefined()
  })

  it('scrolls to the missing field at every attempt', async () => {
    const form = await openForm({ checks: [[({ place }) => place, '请选择部位', 'place']] })
    const root = document.createElement('form')
    root.innerHTML = '<div class="van-cell" data-field="place"></div>'
    const scroll = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue()
    scope.run(() => useMistakeMark(shallowRef(root), () => form.mistake))
    for (const times of [1, 2]) {
      await form.submit()
      await nextTick()
      expect(scroll).toHaveBeenCalledTimes(times)
    }
    scroll.mockRestore()
  })

  it('lets the form close without a question once `onTooLate` has called `letGo`', async () => {
    const form = await openForm({
      draft: draftWith(),
      send: () => Promise.reject(refusal(8, '周敏已作废问题') as never),
      onTooLate(letGo) {
        letGo()
        EventUtil.trigger(ENUMS.BACK_BUTTON)
      },
    })
    form.values.photos.push('a.jpg')
    await form.submit()
    expect([closed.mock.calls.length, ui.showDialog.mock.calls.length]).toEqual([1, 0])
  })

  it('succeeds even if the draft can not be removed', async () => {
    const form = await openForm({ draft: draftWith({ remove: () => Promise.reject(new Error('locked')) }) })
    await form.submit()
    expect([done.mock.calls, memoryPhone.toasts]).toEqual([[['sent']], ['提交成功']])
  })

  const offline = '当前无可用网络'
  it.each<[string, NetworkState, boolean, number, string | undefined, number]>([
    ['Wi-Fi', NETWORK.WIFI, true, -1, 'sent', 0],
    ['cellular, now', NETWORK.CELLULAR, true, 0, 'sent', 1],
    ['cellular, later', NETWORK.CELLULAR, true, 1, 'queued', 1],
    ['cellular, cancelled', NETWORK.CELLULAR, true, 2, undefined, 1],
    ['cellular, dismissed', NETWORK.CELLULAR, true, -1, undefined, 1],
    ['cellular without a queue', NETWORK.CELLULAR, false, -1, 'sent', 0],
    ['no network', NETWORK.OFFLINE, true, -1, 'queued', 0],
    ['no network and no queue', NETWORK.OFFLINE, false, -1, undefined, 0],
  ])('depends on the connection: %s', async (_, connection, canQueue, answer, outcome, questions) => {
    NETWORK.NOW = connection
    ui.showDialog.mockResolvedValue(answer)
    const queue = vi.fn(() => Promise.resolve())
    const form = await openForm({ queue: canQueue ? queue : undefined })
    await form.submit()
    expect(queue, 'kept on the phone').toHaveBeenCalledTimes(outcome === 'queued' ? 1 : 0)
    expect([done.mock.calls.flat(), ui.showDialog.mock.calls.length]).toEqual([outcome ? [outcome] : [], questions])
    if (connection === NETWORK.OFFLINE && !canQueue) expect(memoryPhone.toasts).toEqual([offline])
  })

  it('asks about mobile data again after a failure on a connection of unknown type', async () => {
    NETWORK.NOW = NETWORK.CELLULAR
    memoryPhone.connection = 'unknown'
    ui.showDialog.mockResolvedValueOnce(0).mockResolvedValueOnce(1)
    const form = await openForm({ send: () => Promise.reject(new Error('cut')), queue: () => Promise.resolve() })
    await form.submit()
    await form.submit()
    expect(done.mock.calls).toEqual([['queued']])
  })

  it('without a network saves a draft if `whenOffline` is set', async () => {
    NETWORK.NOW = NETWORK.OFFLINE
    const form = await openForm({ draft: draftWith({ whenOffline: true }) })
    form.values.photos.push('a.jpg')
    await form.submit()
    expect([done.mock.calls, memoryPhone.toasts]).toEqual([[['drafted']], [`${offline}，已保存为草稿`]])
    expect(remove).not.toHaveBeenCalled()
  })

  it.each([NETWORK.OFFLINE, NETWORK.WIFI])(
    'saves a draft after any failure if `whenFailed` is set (%s)',
    async (now) => {
      NETWORK.NOW = now
      const send = () => Promise.reject(new Error('line broken'))
      const form = await openForm({ send, draft: draftWith({ whenFailed: '已保存为草稿' }) })
      form.values.photos.push('a.jpg')
      save.mockRejectedValueOnce(new Error('phone is full'))
      await form.submit()
      expect([done.mock.calls, memoryPhone.toasts]).toEqual([[], ['保存失败']])
      await form.submit()
      expect([done.mock.calls, memoryPhone.toasts.at(-1)]).toEqual([[['drafted']], '已保存为草稿'])
      expect(remove).not.toHaveBeenCalled()
    },
  )
})

describe('a form that is left', () => {
  const leave = async () => {
    pressBack()
    await settle()
  }

  it('asks whether to save changes that suffice for a draft', async () => {
    const form = await openForm({ draft: draftWith() })
    form.values.photos.push('a.jpg')
    ui.showDialog.mockResolvedValueOnce(-1).mockResolvedValueOnce(1)
    await leave()
    expect([closed.mock.calls.length, save.mock.calls.length]).toEqual([0, 0])
    await leave()
    expect([save.mock.calls, done.mock.calls]).toEqual([[[{ photos: ['a.jpg'], place: '' }]], [['drafted']]])
  })

  it('asks once, however often the back key is pressed', async () => {
    const form = await openForm()
    form.values.place = '三层'
    ui.showDialog.mockReturnValueOnce(settle().then(() => -1))
    pressBack()
    await leave()
    expect(ui.showDialog).toHaveBeenCalledTimes(1)
  })

  it('closes without a question when nothing was entered, and when the user discards his changes', async () => {
    const empty = { place: null } as unknown as Values
    const form = await openForm({ draft: draftWith(), loadRecord: () => Promise.resolve(empty) })
    form.values.place = ''
    await leave()
    expect([closed.mock.calls.length, ui.showDialog.mock.calls.length]).toEqual([1, 0])
    form.values.photos.push('a.jpg')
    ui.showDialog.mockResolvedValueOnce(0)
    await leave()
    expect(closed).toHaveBeenCalledTimes(2)
  })

  it.each([
    ['stays open when its user cancels the question', false, -1, 0],
    ['closes when its user confirms', false, 0, 1],
    ['closes without a question if `leavesWithoutAsking` is set', true, -1, 1],
  ])('and has no drafts %s', async (_, free, answer, closings) => {
    const form = await openForm({ leavesWithoutAsking: free })
    form.values.place = '3号楼'
    ui.showDialog.mockResolvedValueOnce(answer)
    await leave()
    expect(closed).toHaveBeenCalledTimes(closings)
  })

  it.each<[string, Partial<FormOptions<Values>>, unknown[]]>([
    ['reports the record as sent', {}, [['sent']]],
    ['reports nothing if `reportsUnconfirmed` is false', { reportsUnconfirmed: false }, []],
    [
      'reports nothing if the photos failed',
      {
        send: () => Promise.reject(new UserError('照片上传失败', { cause: new UploadFailure('cut') })),
      },
      [],
    ],
  ])('after an attempt without a response %s, once the user has confirmed leaving', async (_, options, endings) => {
    const form = await openForm({ send: () => Promise.reject(new Error('cut')), ...options })
    form.values.place = '3号楼'
    await form.submit()
    ui.showDialog.mockResolvedValueOnce(-1).mockResolvedValueOnce(0)
    await leave()
    expect(done).not.toHaveBeenCalled()
    await leave()
    expect(done.mock.calls).toEqual(endings)
  })

  it('asks while its record is being sent, and closes without a question once that has arrived', async () => {
    let arrive = () => {}
    const form = await openForm({
      send: () =>
        new Promise<void>((resolve) => {
          arrive = resolve
        }),
      done: () => EventUtil.trigger(ENUMS.BACK_BUTTON),
    })
    const sending = form.submit()
    ui.showDialog.mockResolvedValueOnce(1)
    await leave()
    expect([closed.mock.calls.length, ui.showDialog.mock.calls.length]).toEqual([0, 1])
    arrive()
    await sending
    expect([closed.mock.calls.length, ui.showDialog.mock.calls.length]).toEqual([1, 1])
  })

  it.each([
    ['a page of its own', () => EventUtil.trigger(ENUMS.BACK_BUTTON)],
    ['a part of a page', () => undefined],
  ])('while its record is being sent closes once, and reports the record to its opener: %s', async (_, end) => {
    done.mockImplementationOnce(end)
    const form = await openForm({ send: () => new Promise(() => {}) })
    void form.submit()
    await settle()
    ui.showDialog.mockResolvedValueOnce(0)
    await leave()
    expect([done.mock.calls, closed.mock.calls.length]).toEqual([[['sent']], 1])
  })

  it.each([
    ['is left without its changes', ['a.jpg'], 0, 1, 1],
    ['no longer suffices for a draft', [], 0, 1, 1],
    ['stays open', ['a.jpg'], -1, 0, 0],
  ])(
    'was saved automatically, and restores the earlier draft only when it closes: it %s',
    async (_, photos, answer, undone, closings) => {
      vi.useFakeTimers()
      const undo = vi.fn(() => Promise.resolve())
      const form = scope.run(() => useForm<Values>({ values: blank, send: vi.fn(), done, draft: draftWith({ undo }) }))!
      await vi.advanceTimersByTimeAsync(10)
      form.values.photos.push('a.jpg')
      form.values.place = '3号楼'
      await vi.advanceTimersByTimeAsync(1000)
      expect(save.mock.calls).toEqual([[{ photos: ['a.jpg'], place: '3号楼' }]])
      form.values.photos = photos
      ui.showDialog.mockResolvedValueOnce(answer)
      pressBack()
      await vi.advanceTimersByTimeAsync(10)
      vi.useRealTimers()
      expect([undo.mock.calls.length, closed.mock.calls.length]).toEqual([undone, closings])
    },
  )

  it('saves the latest input in its draft before it is sent, in case the phone dies meanwhile', async () => {
    const form = await openForm({ send: () => new Promise(() => {}), draft: draftWith({ undo: vi.fn() }) })
    Object.assign(form.values, { photos: ['a.jpg'], place: '3号楼' })
    await nextTick()
    void form.submit()
    await vi.waitFor(() => expect(save.mock.calls).toEqual([[{ photos: ['a.jpg'], place: '3号楼' }]]))
  })

  it('saves the restored original values when an attempt with other values got no response', async () => {
    const begun = { photos: ['a.jpg'], place: '3号楼' }
    const form = await openForm({
      loadRecord: () => Promise.resolve(begun),
      send: () => Promise.reject(new Error('cut')),
      draft: draftWith({ onLeave: 'save', undo: vi.fn(), onNoResponse: vi.fn() }),
    })
    form.values.place = '5号楼'
    await form.submit()
    form.values.place = begun.place
    await leave()
    expect(save.mock.lastCall).toEqual([begun])
  })

  it('and keeps no draft discards the input once its user has confirmed', async () => {
    const form = await openForm({ draft: draftWith({ onLeave: 'drop' }) })
    form.values.place = '3号楼'
    ui.showDialog.mockResolvedValueOnce(-1).mockResolvedValueOnce(0)
    await leave()
    expect(closed).not.toHaveBeenCalled()
    await leave()
    expect([closed.mock.calls.length, save.mock.calls.length]).toEqual([1, 0])
  })

  it('and saves by itself shows when the phone is full, and closes at the second attempt', async () => {
    save.mockRejectedValueOnce(new Error('full')).mockRejectedValueOnce(new Error('full'))
    const form = await openForm({ draft: draftWith({ onLeave: 'save' }) })
    form.values.photos.push('a.jpg')
    for (const closings of [0, 1]) {
      pressBack()
      await settle()
      expect([memoryPhone.toasts.at(-1), closed.mock.calls.length]).toEqual(['保存失败', closings])
    }
  })

  it('and can not be saved during the work shows so once, and again after a success in between', async () => {
    vi.useFakeTimers()
    const form = scope.run(() =>
      useForm<Values>({ values: blank, send: vi.fn(), draft: draftWith({ undo: vi.fn() }) }),
    )!
    await vi.advanceTimersByTimeAsync(10)
    const told: number[] = []
    for (const [place, fails] of [
      ['1', true],
      ['12', true],
      ['123', false],
      ['1234', true],
    ] as const) {
      if (fails) save.mockRejectedValueOnce(new Error('locked'))
      form.values.place = place
      await vi.advanceTimersByTimeAsync(1000)
      told.push(memoryPhone.toasts.length)
    }
    vi.useRealTimers()
    expect([told, memoryPhone.toasts[0]]).toEqual([[1, 1, 1, 2], '草稿保存失败'])
  })

  it('does not change the stored record object with which it began', async () => {
    const stored = { photos: ['a.jpg'] }
    const form = await openForm({ loadRecord: () => Promise.resolve(stored) })
    form.values.photos.push('b.jpg')
    expect(stored).toEqual({ photos: ['a.jpg'] })
  })

  it('is saved during the work even if incomplete, until the user takes his changes back', async () => {
    vi.useFakeTimers()
    const undo = vi.fn(() => Promise.resolve())
    const form = scope.run(() => useForm<Values>({ values: blank, send: vi.fn(), done, draft: draftWith({ undo }) }))!
    await vi.advanceTimersByTimeAsync(10)
    form.values.place = '3号楼'
    await vi.advanceTimersByTimeAsync(1000)
    expect([save.mock.calls, undo.mock.calls.length]).toEqual([[[{ photos: [], place: '3号楼' }]], 0])
    form.values.place = ''
    await vi.advanceTimersByTimeAsync(1000)
    vi.useRealTimers()
    expect([save.mock.calls.length, undo.mock.calls.length]).toEqual([1, 1])
  })

  it('saves its content as a draft when the login ends', async () => {
    const form = await openForm({ draft: draftWith(), loadRecord: () => Promise.resolve({ place: '3号楼' }) })
    exposeLoginEndHandlers()
    form.values.photos.push('a.jpg')
    await memoryPhone.current.callForResult('loginEnds')
    expect(save).toHaveBeenCalledExactlyOnceWith({ photos: ['a.jpg'], place: '3号楼' })
  })
})
