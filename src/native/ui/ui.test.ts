import { type Json, shell } from '@shell'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { type MemoryView, memoryPhone } from '../../../tests/support/memoryPhone'
import { type MenuHolder, NativeUI } from '.'

beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
})
afterEach(() => {
  vi.useRealTimers()
})

const front = () => memoryPhone.views.at(-1)!
const answerWith = (value: Json) => (page: MemoryView) =>
  EventUtil.trigger(String(page.extras.callbackHandlerKey), value)
const closeUnanswered = (page: MemoryView) => page.close()

const items = [
  { value: 'A座', ObjIndex: 2 },
  { value: 'B座', ObjIndex: 1 },
]
const inputModal = () => NativeUI.showInputModal('点位', 'number', '', undefined, items, 'value')

describe('a question', () => {
  it.each<[string, () => Promise<unknown>, (page: MemoryView) => void, unknown]>([
    ['dialog, first button', () => NativeUI.showDialog(), answerWith(0), 0],
    ['dialog, dismissed', () => NativeUI.showDialog(), answerWith(-1), -1],
    ['dialog, closed by the phone', () => NativeUI.showDialog(), closeUnanswered, -1],
    ['input, left empty', () => NativeUI.showInput(), answerWith(''), ''],
    ['list, second row', () => NativeUI.showList(items), answerWith(1), items[1]],
    ['list, dismissed', () => NativeUI.showList(items), answerWith(-1), null],
    ['list, closed by the phone', () => NativeUI.showList(items), closeUnanswered, null],
    ['menu, dismissed', () => NativeUI.showMenuList(items), answerWith(-1), null],
    [
      'input with items',
      inputModal,
      answerWith({ val: 7, selectIndex: [0, 1] }),
      { val: 7, selectData: [items[1], items[0]] },
    ],
    ['input with items, cancelled', inputModal, answerWith({ val: 'none', selectIndex: [0] }), null],
    ['input with items, untouched', inputModal, answerWith(-1), null],
  ])('returns what the user has chosen: %s', async (_, ask, act, expected) => {
    const answer = ask()
    act(front())
    expect(await answer).toEqual(expected)
  })

  it.each([
    ['cancelled', answerWith('none')],
    ['untouched', answerWith(-1)],
    ['closed', closeUnanswered],
  ])('rejects when an input is %s', async (_, act) => {
    const answer = NativeUI.showInput()
    act(front())
    await expect(answer).rejects.toBeDefined()
  })

  it('takes only its first answer, and none of another question of the same millisecond', async () => {
    const answers = [NativeUI.showDialog(), NativeUI.showDialog()]
    const [first, second] = memoryPhone.views.slice(-2) as [MemoryView, MemoryView]
    expect(first.id).not.toBe(second.id)
    answerWith(0)(first)
    answerWith(1)(first)
    answerWith(1)(second)
    expect(await Promise.all(answers)).toEqual([0, 1])
  })

  it('hands an entry back to its page only when the opener accepts it', () => {
    void NativeUI.showInputModal('点位', 'number', '', (entry) => entry !== '3', items, 'value')
    for (const entry of ['3', '07']) EventUtil.trigger(String(front().extras.verificationCallKey), entry)
    expect(front().calls).toEqual([['backFun', 7]])
  })
})

describe('the menu', () => {
  it('returns the chosen item only when the sheet has slid away', async () => {
    const chosen = vi.fn()
    void NativeUI.showMenuList(items).then(chosen)
    answerWith(0)(front())
    await vi.advanceTimersByTimeAsync(299)
    expect(chosen).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(chosen).toHaveBeenCalledWith(items[0])
  })

  it('does not clear the holder when that holds the next menu', async () => {
    const holder: MenuHolder = {}
    void NativeUI.showMenuList(items, 'value', true, 50, holder)
    void holder.webview!.close()
    expect(holder.webview).toBeUndefined()
    void NativeUI.showMenuList(items, 'value', true, 50, holder)
    const next = holder.webview
    await vi.advanceTimersByTimeAsync(1000)
    expect(holder.webview).toBe(next)
  })
})

describe('the waiting layer', () => {
  it.each([
    [100, 500],
    [2000, 0],
  ])('closed %i ms after it has opened, disappears %i ms later', async (open, stay) => {
    const waiting = NativeUI.showWaiting()
    const layer = front()
    await vi.advanceTimersByTimeAsync(open)
    const gone = vi.fn()
    void waiting.close().then(gone)
    await vi.advanceTimersByTimeAsync(Math.max(stay - 1, 0))
    expect(layer.closed).toBe(stay === 0)
    await vi.advanceTimersByTimeAsync(300)
    expect(layer.closed).toBe(true)
    await vi.advanceTimersByTimeAsync(1)
    expect(gone).toHaveBeenCalled()
  })

  it('is closed by closeWating, which leaves dialogs open', () => {
    NativeUI.showWaiting()
    void NativeUI.showDialog()
    NativeUI.closeWating()
    expect(memoryPhone.views.map(({ address }) => address)).toEqual([
      memoryPhone.current.address,
      '_www/UILiber/dialog.html',
    ])
  })
})

describe('the office viewer', () => {
  it('gets the whole address of the document', () => {
    NativeUI.showOffice('https://a.test/图 1.docx?x=1&y=2')
    const address = memoryPhone.views.find(({ id }) => id.startsWith('office'))!.address
    expect(new URL(address).searchParams.get('src')).toBe('https://a.test/图 1.docx?x=1&y=2')
  })

  it('appears when the document has loaded, unless the user has closed the waiting layer', async () => {
    const open = () => {
      NativeUI.showOffice('https://a.test/1.docx')
      return memoryPhone.views.slice(-2) as [MemoryView, MemoryView]
    }
    const [viewer, waiting] = open()
    viewer.emit('loaded')
    await vi.advanceTimersByTimeAsync(1000)
    expect([viewer.visible, waiting.closed]).toEqual([true, true])
    const [unwanted, layer] = open()
    layer.close()
    expect([viewer.closed, unwanted.closed]).toEqual([false, true])
  })

  it('is not needed: without one, the document opens outside the application', () => {
    vi.spyOn(shell, 'settings', 'get').mockReturnValueOnce({ ...shell.settings, officeViewer: null })
    const openOutside = vi.spyOn(shell, 'openOutside')
    NativeUI.showOffice('https://a.test/1.docx')
    expect(openOutside).toHaveBeenCalledWith('https://a.test/1.docx')
    expect(memoryPhone.views).toHaveLength(1)
  })

  it('does not open without a network, and says so', () => {
    memoryPhone.connection = 'none'
    NativeUI.showOffice('https://a.test/1.docx')
    expect(memoryPhone.toasts).toEqual(['当前无可用网络'])
    expect(memoryPhone.views).toHaveLength(1)
  })
})
