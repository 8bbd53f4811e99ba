import { beforeEach, expect, it } from 'vitest'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useRecentMaterialTypes } from './recentClasses'

const KEY = 'LATELY_SELECT_LIST'
const row = (name: string) => ({ MaterialTypeID: name, MaterialTypeName: `材料${name}`, ParentID: '' })

beforeEach(() => memoryPhone.reset())

it('keeps the last ten material types, each once, the newest first', () => {
  const recent = useRecentMaterialTypes()
  for (const name of ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i', 'j', 'k', 'l', 'd']) recent.add(row(name))
  const ids = (list: { id: string }[]) => list.map(({ id }) => id).join('')
  expect([ids(recent.records), ids(useRecentMaterialTypes().records)]).toEqual(['dlkjihgfec', 'dlkjihgfec'])
  recent.remove('k')
  expect(ids(useRecentMaterialTypes().records)).toBe('dljihgfec')
})

it('reads stored entries that hold their material type in the field `obj`', () => {
  NativeUtil.storage(KEY, [{ title: '材料a', obj: row('a') }])
  expect(useRecentMaterialTypes().records).toMatchObject([{ id: 'a', name: '材料a', ParentID: '' }])
})
