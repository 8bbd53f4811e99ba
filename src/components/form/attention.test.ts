import { Cell, Field } from 'vant'
import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick, shallowRef } from 'vue'
import type { FormCheck } from '@/utils/mistakes'
import { useMistakeMark } from './attention'

it.each([
  ['封样照片', 'pics'],
  ['型号', 'MaterialModel'],
  ['说明', 'Note'],
])('a missing field is marked and scrolled to: %s', async (label, key) => {
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue()
  const mistake = shallowRef<FormCheck<unknown>>()
  const root = document.createElement('div')
  createApp({
    setup() {
      useMistakeMark(shallowRef(root), () => mistake.value)
      return () => [
        h(Cell, { title: '封样照片' }, { label: () => h('ul', { 'data-field': 'pics' }) }),
        h(Field, { 'data-field': 'MaterialModel', label: '型号' }),
        h('div', { 'data-field': 'Note' }, h(Field, { label: '说明' })),
      ]
    },
  }).mount(root)
  mistake.value = [() => false, '请填写完整', key]
  await nextTick()
  expect([...root.querySelectorAll('[data-missing]')].map((field) => field.textContent.startsWith(label))).toEqual([
    true,
  ])
  expect(scroll).toHaveBeenCalledOnce()
  scroll.mockRestore()
})
