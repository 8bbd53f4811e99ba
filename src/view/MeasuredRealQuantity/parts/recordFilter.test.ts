import { expect, it } from 'vitest'
import { effectScope } from 'vue'
import { countSetFilters } from '@/components/filterBar/items'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { useMeasureRecordFilter } from './recordFilter'

it("the filter for the user's own records applies at the next load, the period only when the filter bar is confirmed", () => {
  memoryPhone.reset()
  NativeUtil.storage('UserInfo', { ID: 'me' })
  http.defaults.adapter = () => new Promise(() => {})
  const filter = effectScope().run(() => useMeasureRecordFilter('p'))!
  const inForce = () => [
    filter.filter.value.CreaterID,
    filter.filter.value.dataSelect,
    countSetFilters(filter.items.at(-1)!),
  ]
  filter.panel.value = { mine: true, dataSelect: 0 }
  filter.open()
  filter.follow()
  expect(inForce()).toEqual(['me', undefined, 1])
  filter.take()
  expect(inForce()).toEqual(['me', 0, 2])
  filter.reset()
  expect(inForce()).toEqual([undefined, undefined, 0])
})
