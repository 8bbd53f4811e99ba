import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useContractorFilter } from './projectItems'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const NOBODY = '00000000-0000-0000-0000-000000000000'
const keyed = [
  { ContractorsID: '', ContractorsName: '甲方/其他单位' },
  { ContractorsID: 'u1', ContractorsName: '中建' },
]

it.each<[string, object[] | null, unknown, string]>([
  ['the unit that the page was opened with', keyed, 'u1', '中建'],
  ['the owner and others, an entry missing in the list', keyed.slice(1), NOBODY, '甲方/其他单位'],
  ['no unit for an empty preset', keyed, '', '参建单位'],
  [
    'no unit without a preset, even if units have no id',
    [{ OrgID: 'o1', ContractorsName: '中建' }],
    undefined,
    '参建单位',
  ],
  ['no unit if the project has none', null, 'u1', '参建单位'],
])('the filter of units begins with %s', async (_, PostContent, preset, title) => {
  post.mockResolvedValue({ PostContent })
  const scope = effectScope()
  const { item } = scope.run(() => useContractorFilter('p1', preset))!
  await new Promise((resolve) => setTimeout(resolve))
  expect([item.title, item.data.slice(0, PostContent?.length)]).toEqual([title, PostContent ?? []])
  scope.stop()
})
