import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useLineEditor } from '.'

it('saving returns the remaining lines and the removed ones, even a line that was just added', () => {
  const save = vi.fn()
  const lines = ['a', 'b', 'c'].map((name) => ({ name }))
  effectScope().run(() => {
    const editor = useLineEditor({ lines, newLine: () => ({ name: '' }), findMistake: () => undefined, save })
    editor.lines[editor.add()]!.name = 'new'
    editor.remove(3)
    editor.remove(0)
    editor.save()
  })
  expect(save).toHaveBeenCalledWith([{ name: 'b' }, { name: 'c' }], [{ name: 'a' }, { name: 'new' }])
})
