import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useUnitItem } from './projectItems'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const keyed = [{ ContractorsID: '', ContractorsName: '甲方/其他单位' }, { ContractorsID: 'u1', ContractorsName: '中建' }]

it.each<[string, object[] | null, unknown, string]>([
  ['the one that the page was opened with', keyed, 'u1', '中建'],
  ['none for an empty wish', keyed, '', '参建单位'],
  ['none without a wish, also where units have no key', [{ OrgID: 'o1', ContractorsName: '中建' }], undefined, '参建单位'],
  ['none where there are none', null, 'u1', '参建单位'],
])('the filter of units begins with %s', async (_, PostContent, preset, title) => {
  post.mockResolvedValue({ PostContent })
  const scope = effectScope()
  const { item } = scope.run(() => useUnitItem('p1', preset))!
  await new Promise((resolve) => setTimeout(resolve))
  expect([item.title, item.data]).toEqual([title, PostContent ?? []])
  scope.stop()
})
