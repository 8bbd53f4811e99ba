import { expect, it } from 'vitest'
import type { MaterialAcceptanceItem } from '@/services/materialAcceptance'
import { insertOrReplaceMaterialLine, removeMaterialLine } from './applicationLines'

const line = (MaterialName: string, fields: object = {}) => ({ MaterialName, ...fields }) as MaterialAcceptanceItem
const shown = (lines: MaterialAcceptanceItem[]) =>
  lines.map(({ MaterialName, IsDeleted }) => MaterialName + (IsDeleted ? ' gone' : '')).join()

it('an edited line keeps its position, even after a hidden deleted line', () => {
  const lines = [line('a', { MaterialAcceptanceItemID: '1' }), line('b'), line('c')]
  removeMaterialLine(lines, 0)
  insertOrReplaceMaterialLine(lines, { ...line('new b'), index: 1 })
  insertOrReplaceMaterialLine(lines, line('d'))
  removeMaterialLine(lines, 2)
  expect(shown(lines)).toBe('a gone,new b,d')
  expect(lines[1]).not.toHaveProperty('index')
})
