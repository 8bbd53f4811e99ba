import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { useDesignProblem } from './designRecord'

const { post } = vi.hoisted(() => ({ post: vi.fn<(action: string) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('@/components/choosePeople', () => ({ choosePerson: () => Promise.resolve({ id: 'new', username: '赵伟' }) }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))

const scope = effectScope()
afterEach(() => scope.stop())

it('when the principal was replaced without a response, the page shows the new one', async () => {
  let PrincipalName = '高建军'
  post.mockImplementation((action) => {
    if (action === 'GetDsCheckProblemInfos')
      return Promise.resolve({ PostContent: { CheckProblemModel: { Status: 1, PrincipalName } } })
    PrincipalName = '赵伟'
    return Promise.reject(new Error('cut'))
  })
  const { detail, changePrincipal } = scope.run(() => useDesignProblem('D', 'list'))!
  await vi.waitFor(() => expect(detail.data?.problem.PrincipalName).toBe('高建军'))
  await changePrincipal()
  await vi.waitFor(() => expect(detail.data!.problem.PrincipalName).toBe('赵伟'))
  expect(memoryPhone.toasts).toEqual(['重新指派失败，请联系管理员！'])
})
