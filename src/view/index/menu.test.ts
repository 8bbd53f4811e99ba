import { expect, it } from 'vitest'
import { menuFor, quickEntries } from './menu'

const names = (...codes: string[]) => {
  const menu = menuFor(codes.map((AuthorityCode) => ({ AuthorityCode })))
  return {
    groups: menu.map(({ title, entries }) => [title, ...entries.map(({ name }) => name)]),
    quick: quickEntries(menu).map(({ name }) => name),
  }
}

it('shows what the rights allow, in the order of the menu', () => {
  expect(names('800104', '800102', '800401', '8001')).toEqual({
    groups: [['质量安全', '日常检查', '工序验收'], ['防疫管理', '日常检测']],
    quick: ['日常检查', '工序验收', 'APP相机'],
  })
  expect(names('8001').groups).toEqual([])
})
