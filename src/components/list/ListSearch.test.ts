import { Field, Icon } from 'vant'
import { expect, it } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import '../../../tests/support/memoryPhone'
import ListSearch from './ListSearch.vue'

it('the search text keeps the typed blanks', async () => {
  const [search, typed] = [ref(''), ref('')]
  const root = document.createElement('div')
  createApp(() =>
    h(ListSearch, {
      placeholder: '',
      whileTyping: true,
      modelValue: search.value,
      'onUpdate:modelValue': (text: string) => (search.value = text),
      typed: typed.value,
      'onUpdate:typed': (text: string) => (typed.value = text),
    }),
  )
    .use(Field)
    .use(Icon)
    .mount(root)
  const field = root.querySelector('input')!
  const searches = []
  for (const text of ['翡翠', '翡翠 ', '翡翠 B']) {
    field.value = text
    field.dispatchEvent(new Event('input'))
    await nextTick()
    searches.push([field.value, search.value, typed.value])
  }
  expect(searches).toEqual([
    ['翡翠', '翡翠', '翡翠'],
    ['翡翠 ', '翡翠 ', '翡翠 '],
    ['翡翠 B', '翡翠 B', '翡翠 B'],
  ])
})
