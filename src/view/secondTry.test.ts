import { expect, it, vi } from 'vitest'
import { type Component, createApp } from 'vue'
import '../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import Ranking from './console/integralRanking.vue'
import CheckRecord from './DailyCheck/checkRecord.vue'

const { post } = vi.hoisted(() => ({ post: vi.fn() }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { id: 'worker' } }) }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const page = (row: object) => ({ Items: [row], CurrentPage: 1, TotalPages: 1, TotalItems: 1 })

it.each<[name: string, view: Component, answers: Record<string, object>]>([
  [
    'ranking',
    Ranking,
    {
      IntegralAccountScoreRecordGetRankPage: page({ AccountID: '1', AccountName: '周敏' }),
      IntegralAccountScoreRecordGetAccountRank: { AccountID: '2', AccountName: '陈立群' },
    },
  ],
  [
    'records of a worker',
    CheckRecord,
    {
      AntiepidemicDetectionInformationGetPage: page({ DIID: '1', Remark: '周敏' }),
      AntiepidemicPersonnelRecordGetDetaile: { PersonnelRecordModel: { Name: '陈立群' } },
    },
  ],
])('a retry on the page "%s" loads the record above the list, too', async (_, view, answers) => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  post.mockRejectedValue(new Error('gone'))
  const root = document.createElement('div')
  const app = createApp(view)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  app.mount(root)
  await vi.waitFor(() => expect(root.querySelector('van-empty van-button')).not.toBeNull())
  post.mockImplementation((key: string) => Promise.resolve({ PostContent: answers[key] ?? null }))
  root.querySelector<HTMLElement>('van-empty van-button')!.click()
  await vi.waitFor(() => expect(root.textContent).toMatch(/陈立群.*周敏/s))
  app.unmount()
})
