import { Cell, Field } from 'vant'
import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick, shallowRef } from 'vue'
import type { Check } from '@/utils/mistakes'
import { useAttention } from './attention'

it.each<[string, Check<unknown>]>([
  ['封样照片', [() => false, '至少需要一张照片', '封样照片']],
  ['型号', [() => false, '请输入型号']],
])('a missing field is marked and scrolled to: %s', async (label, check) => {
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView').mockReturnValue()
  const mistake = shallowRef<Check<unknown>>()
  const root = document.createElement('div')
  createApp({
    setup() {
      useAttention(shallowRef(root), () => mistake.value)
      return () => [
        h(Cell, { title: '封样照片' }, { label: () => '请拍摄完整的封样照片及型号' }), h(Field, { label: '型号' }),
      ]
    },
  }).mount(root)
  mistake.value = check
  await nextTick()
  expect([...root.querySelectorAll('[data-missing]')].map((field) => field.textContent.startsWith(label))).toEqual([true])
  expect(scroll).toHaveBeenCalledOnce()
  scroll.mockRestore()
})
