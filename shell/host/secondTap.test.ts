import { expect, it } from 'vitest'
import { dropSecondTaps, panelsOf } from './secondTap'

it('the second tap of a hasty finger doesn\'t close the panel that the first has opened', () => {
  dropSecondTaps(() => String(panelsOf(document)))(window)
  const panel = document.createElement('div')
  panel.setAttribute('role', 'dialog')
  let isOpen = false
  panel.getClientRects = () => (isOpen ? [new DOMRect()] : []) as unknown as DOMRectList
  document.body.replaceChildren(panel)
  document.body.onclick = () => { isOpen = !isOpen }
  const tap = (x: number) => {
    document.body.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, screenX: x }))
    return isOpen
  }
  expect([tap(100), tap(110), tap(300)]).toEqual([true, true, false])
})
