import { afterEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { createMaterialApplicationChoosers } from './applicationChoices'
import type { MaterialApplicationFields } from './applicationForm'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

afterEach(() => {
  vi.useRealTimers()
})

const openedPages = () => memoryPhone.views.flatMap(({ calls }) => calls.filter(([name]) => /NewRouter/.test(name)))

it.each([
  ['chooseAcceptor', 1],
  ['chooseAcceptor', 0],
  ['chooseCopied', 0],
  ['chooseUnit', 0],
] as const)(
  'when the project of an application loads slowly, %s opens %d choosers: none if the user has closed the waiting layer',
  async (choose, pages) => {
    memoryPhone.reset()
    vi.useFakeTimers()
    EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
    post.mockImplementation(
      () =>
        new Promise((resolve) => {
          setTimeout(resolve, 20_000, { PostContent: { ProjectModel: { OrgID: 'office' } } })
        }),
    )
    void createMaterialApplicationChoosers({ ProjectID: 'other' } as MaterialApplicationFields)[choose]()
    await vi.advanceTimersByTimeAsync(5000)
    if (!pages) memoryPhone.views.find((view) => view.layer)!.close()
    await vi.advanceTimersByTimeAsync(20_000)
    expect(openedPages()).toHaveLength(pages)
  },
)
