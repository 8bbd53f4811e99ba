import { expect, it, vi } from 'vitest'
import { createSecondTapGuard, countOpenDialogs } from './secondTap'

it("the second tap of a hasty finger doesn't close the panel that the first has opened", () => {
  createSecondTapGuard(() => String(countOpenDialogs(document)))(window)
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
  createSecondTapGuard(() => scene)(window)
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

it("a tap on a page that was opened after the phone's date was set back isn't taken for a second tap", () => {
  let scene = 'workbench'
  createSecondTapGuard(() => scene)(window)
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

it('impatient further taps hit nothing that has just opened, except a back button', () => {
  let pages = 0
  createSecondTapGuard(() => String(pages))(window)
  const button = document.createElement('button')
  button.onclick = () => void pages++
  document.body.replaceChildren(button)
  document.body.onclick = null
  const tap = (time: number) => {
    const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, screenX: 600 })
    Object.defineProperty(event, 'timeStamp', { value: time })
    button.dispatchEvent(event)
    return pages
  }
  expect([tap(10_000), tap(10_500), tap(11_000), tap(11_700)]).toEqual([1, 1, 1, 2])
  button.setAttribute('aria-label', '返回')
  expect([tap(20_000), tap(20_200), tap(20_400)]).toEqual([3, 3, 4])
})
