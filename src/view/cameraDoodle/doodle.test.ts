import { expect, it } from 'vitest'
import { drawDoodle, wrapLabelText } from './doodle'
import { useDoodleState } from './states'

it.each<[string, string[]]>([
  ['C30混凝土开裂', ['C30混凝土', '开裂']],
  ['混凝土强C30开裂', ['混凝土强', 'C30开裂']],
  ['ABCDEFGHIJ裂', ['ABCDEFGHIJ', '裂']],
  ['一层\n\n二层', ['一层', '', '二层']],
])('the text %j is wrapped between words', (text, lines) => {
  expect(wrapLabelText(text, ({ length }) => length, { usual: 5, most: 6 })).toEqual(lines)
})

it('an earlier drawing stays below new strokes and labels until everything is wiped', () => {
  const drawn: string[] = []
  const methods = new Proxy({} as Record<string, unknown>, {
    get: (kept, name: string) =>
      name in kept ? kept[name] : (text: unknown) => void drawn.push(name + (name === 'fillText' ? String(text) : '')),
  })
  Object.assign(methods, { canvas: { width: 400, height: 300 }, measureText: () => ({ width: 10 }) })
  const paper = { context: methods as unknown as CanvasRenderingContext2D, scale: 1 }
  const states = useDoodleState()
  const draw = () => {
    drawn.length = 0
    drawDoodle(paper, states.doodle.value, {} as CanvasImageSource)
    return drawn.filter((name) => /drawImage|^stroke$|fillText/.test(name))
  }
  states.addStroke({ color: 'red', points: [{ x: 1, y: 1 }] })
  states.addLabel({ text: '裂缝', color: 'red', x: 200, y: 150 })
  expect(draw()).toEqual(['drawImage', 'stroke', 'fillText裂缝'])
  states.wipe()
  expect(draw()).toEqual([])
})
