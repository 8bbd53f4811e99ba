import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { useRegistration } from './registrationForm'

const { post } = vi.hoisted(() => ({ post: vi.fn<(key: string, fields?: object) => Promise<object>>() }))
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { id: 'W' } }) }))

const person = {
  PRID: 'W',
  Name: '谢建国',
  Mobile: '13700007001',
  IDCard: '110101199003070791',
  WorkTypeID: '1',
  WorkTypeName: '木工',
  SubordinateUnitsName: '一建',
}
const travel = {
  ProvinceID: '42',
  ProvinceName: '湖北',
  CityID: '1',
  CityName: '武汉',
  Vehicle: '自驾',
  TravelDate: '2026-03-01',
}

it('a worker whose picture two people replace has one picture', async () => {
  const pictures = ['old.jpg', 'hers.jpg']
  post.mockImplementation((key) =>
    Promise.resolve({
      PostContent:
        key === 'AntiepidemicPersonnelRecordGetDetaile'
          ? {
              PersonnelRecordModel: { ...person, HeadImg: pictures.shift() },
              RecentTravelModel: travel,
              ContactHistoryModel: { IsStay: false, IsContact: false },
            }
          : [],
    }),
  )
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { form } = scope.run(useRegistration)!
  await vi.waitUntil(() => form.ready)
  form.values.head = [{ onLine: true, target: 'mine.jpg' }]
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  await form.submit()
  const [, sent] = post.mock.calls.find(([key]) => key === 'AntiepidemicPersonnelRecordUpdate')!
  expect(sent).toMatchObject({ PostContent: { PersonnelRecordModel: { HeadImg: 'mine.jpg' } } })
})
