import { beforeEach, expect, it } from 'vitest'
import { dropSecondTaps } from './secondTap'

dropSecondTaps(() => 'the same page')(window)

const field = document.createElement('div')
beforeEach(() => document.body.replaceChildren(field))

const tap = (screenX: number) =>
  field.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, screenX }))

it('the second tap of a hasty finger doesn\'t close the panel that the first has opened', () => {
  const panel = document.createElement('div')
  panel.setAttribute('role', 'dialog')
  let isOpen = false
  panel.checkVisibility = () => isOpen
  document.body.append(panel)
  field.onclick = () => { isOpen = !isOpen }
  const states = [100, 110, 300].map((x) => {
    tap(x)
    return isOpen
  })
  expect(states).toEqual([true, true, false])
})

it('nor does it take back what a button of the title bar has switched on', () => {
  field.className = 'native-view'
  field.textContent = 'on'
  field.onclick = () => { field.textContent = field.textContent === 'on' ? 'off' : 'on' }
  tap(500)
  tap(510)
  expect(field.textContent).toBe('off')
})
