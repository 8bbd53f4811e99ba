import { expect, it, vi } from 'vitest'
import { keepFocusedFieldVisible } from './fieldInSight'

it('the focused field is scrolled into view when the keyboard opens, but not when it closes', () => {
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue()
  document.body.appendChild(document.createElement('input')).focus()
  keepFocusedFieldVisible()
  const scrolls = [400, 800].map((height) => {
    vi.stubGlobal('innerHeight', height)
    window.dispatchEvent(new Event('resize'))
    return scroll.mock.calls.length
  })
  expect(scrolls).toEqual([1, 1])
  scroll.mockRestore()
})
