import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { shell } from '@shell'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { CheckBatchService } from '@/services/checkProblems'
import type { Project } from '@/services/projects'
import { useCheckBatchForm } from './batchForm'

const post = vi.hoisted(() => vi.fn<(action: string, request: object) => Promise<object>>())
vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

it('a new batch belongs to its project and its author, and a second attempt after a failure sends the same request', async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏', OrgModel: {} }))
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { form } = scope.run(() => useCheckBatchForm({ ProID: 'here', ProName: '滨江澜庭' } as Project))!
  await vi.waitUntil(() => form.ready)
  Object.assign(form.values, { CheckBatchName: '三月', PrimaryContractRangeID: 's', CheckAccountStr: 'c' })
  post.mockRejectedValueOnce(new Error('cut')).mockImplementationOnce((_action, request) => {
    const { postContent } = request as { postContent: object }
    return Promise.resolve({ PostContent: { ...postContent, CheckBatchID: 'new' } })
  })
  await form.submit()
  await form.submit()
  const [lost, again] = post.mock.calls
  expect(again).toEqual(lost)
  expect(again).toMatchObject([
    'CreateCheckBatch',
    { saveLocalTime: expect.stringMatching(/./) as string, postContent: { ProID: 'here', PrincipalID: 'me' } },
  ])
  expect(await CheckBatchService.storedBatches('here')).toMatchObject([{ CheckBatchID: 'new' }])
})
