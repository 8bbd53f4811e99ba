import { expect, it, vi } from 'vitest'
import { dropSecondTaps, panelsOf } from './secondTap'

it("the second tap of a hasty finger doesn't close the panel that the first has opened", () => {
  dropSecondTaps(() => String(panelsOf(document)))(window)
  const panel = document.createElement('div')
  panel.setAttribute('role', 'dialog')
  let isOpen = false
  panel.getClientRects = () => (isOpen ? [new DOMRect()] : []) as unknown as DOMRectList
  document.body.replaceChildren(panel)
  document.body.onclick = () => {
    isOpen = !isOpen
  }
  const tap = (x: number, time: number) => {
    const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, screenX: x })
    Object.defineProperty(event, 'timeStamp', { value: time })
    document.body.dispatchEvent(event)
    return isOpen
  }
  expect([tap(100, 1000), tap(110, 1200), tap(110, 1400), tap(300, 1450)]).toEqual([true, true, true, false])
})

it('a map takes a double tap, unless the first tap has only just brought it back', () => {
  let scene = 'map'
  dropSecondTaps(() => scene)(window)
  const zoomed: number[] = []
  document.body.replaceChildren()
  document.body.ondblclick = ({ screenX }) => {
    zoomed.push(screenX)
  }
  const tapTwice = (screenX: number) => {
    for (const type of ['click', 'click', 'dblclick']) {
      document.body.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1, screenX }))
    }
  }
  document.body.onclick = null
  tapTwice(100)
  scene = 'chooser'
  document.body.onclick = () => {
    scene = 'map'
  }
  tapTwice(300)
  expect(zoomed).toEqual([100])
})

it("a tap on a page that was opened after the phone's date was set back is no second one", () => {
  let scene = 'workbench'
  dropSecondTaps(() => scene)(window)
  const heard: string[] = []
  document.body.replaceChildren()
  document.body.onclick = () => void heard.push(scene)
  const tap = (view?: object) => {
    const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 })
    Object.defineProperties(event, { view: { value: view ?? window }, timeStamp: { value: view ? 1000 : 0 } })
    document.body.dispatchEvent(event)
  }
  const now = vi.spyOn(performance, 'now').mockReturnValue(0)
  tap()
  scene = 'list'
  now.mockReturnValue(2000)
  tap({ performance: { timeOrigin: performance.timeOrigin - 3_600_000, now: () => 1000 } })
  now.mockRestore()
  expect(heard).toEqual(['workbench', 'list'])
})

it.each([
  ['a button that stays pressed', '<button aria-pressed="false"></button>', 2],
  ['a switch', '<div role="switch"><i></i></div>', 2],
  ['the title bar, whose button then says something else', '<div class="native-view"></div>', 2],
  ['a key', '<button>5</button>', 3],
])('of three taps on %s, the first two of which come from one touch of a glove, count so many', (_, markup, count) => {
  dropSecondTaps(() => 'the same page')(window)
  document.body.innerHTML = markup
  let taps = 0
  document.body.onclick = () => {
    taps++
    document.querySelector('.native-view')?.replaceWith(document.querySelector('.native-view')!.cloneNode())
  }
  for (const time of [5000, 5150, 5600]) {
    const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, screenX: 600 })
    Object.defineProperty(event, 'timeStamp', { value: time })
    document.body.querySelector(':not(:has(*))')!.dispatchEvent(event)
  }
  expect(taps).toBe(count)
})
