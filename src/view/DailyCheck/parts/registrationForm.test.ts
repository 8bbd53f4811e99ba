import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { PREVENTION_SETTING_IDS } from '@/services/epidemicPrevention'
import { useWorkerRegistrationForm } from './registrationForm'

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

beforeEach(() => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
})

/**
 * Opens the form of a stored worker. Each time the worker is read, he has the next of the `pictures` and of the `checks`.
 */
async function open(
  pictures: string[],
  update: () => Promise<object> = () => Promise.resolve({}),
  checks: (object | null)[] = [],
) {
  post.mockImplementation((key) => {
    if (key === 'AntiepidemicPersonnelRecordUpdate') return update()
    if (key !== 'AntiepidemicPersonnelRecordGetDetaile') return Promise.resolve({ PostContent: [] })
    const worker = {
      PersonnelRecordModel: { ...person, HeadImg: pictures.shift() },
      RecentTravelModel: travel,
      ContactHistoryModel: { IsStay: false, IsContact: false },
      DetectionInformationModel: checks.shift(),
    }
    return Promise.resolve({ PostContent: worker })
  })
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { form } = scope.run(useWorkerRegistrationForm)!
  await vi.waitUntil(() => form.ready)
  return form
}

it("if another user has replaced the worker's picture meanwhile, only the picture from this form is sent", async () => {
  const form = await open(['old.jpg', 'hers.jpg'])
  form.values.head = [{ onLine: true, target: 'mine.jpg' }]
  await form.submit()
  const [, sent] = post.mock.calls.find(([key]) => key === 'AntiepidemicPersonnelRecordUpdate')!
  expect(sent).toMatchObject({ PostContent: { PersonnelRecordModel: { HeadImg: 'mine.jpg' } } })
})

const fever = { DIID: '2', Temperature: 100, IsDiscomfort: false, Remark: '已安排就医' }

it.each([
  ["a worker's newest health check is sent back with its note", [null, fever], fever],
  ['a worker who has had no health check gets none', [null, null], null],
])('when his data is changed, %s', async (_, checks, expected) => {
  const form = await open([], undefined, checks)
  form.values.person.Mobile = '13700007002'
  await form.submit()
  const [, sent] = post.mock.calls.findLast(([key]) => key === 'AntiepidemicPersonnelRecordUpdate')!
  expect(sent).toMatchObject({ PostContent: { PersonnelRecordModel: { Mobile: '13700007002' } } })
  expect(sent).toHaveProperty('PostContent.DetectionInformationModel', expected)
})

it('photo requirements that failed to load are read again on submitting, and a required photo is asked for', async () => {
  post.mockRejectedValueOnce(new Error('cut'))
  const form = await open([])
  const answer = post.getMockImplementation()!
  post.mockImplementation((key, fields) =>
    key === 'GetParameter'
      ? Promise.resolve({ PostContent: [{ ParameterID: PREVENTION_SETTING_IDS.HEALTH_REPORT, Value: '2' }] })
      : answer(key, fields),
  )
  post.mockClear()
  await form.submit()
  await vi.waitUntil(() => memoryPhone.toasts.length)
  expect(memoryPhone.toasts).toEqual(['请上传健康报告'])
  expect(post.mock.calls.map(([key]) => key)).toEqual(['GetParameter'])
})

it.each([
  ['succeeded', () => Promise.resolve({})],
  ['failed', () => Promise.reject(new Error('cut'))],
])(
  'the back key asks while a registration is being sent, and the question closes when the sending has %s',
  async (_, outcome) => {
    let end = () => {}
    const form = await open([], () => new Promise<void>((resolve) => (end = resolve)).then(outcome))
    const submission = form.submit()
    await vi.waitUntil(() => post.mock.lastCall![0] === 'AntiepidemicPersonnelRecordUpdate')
    pressBack()
    const question = memoryPhone.views.find(({ extras }) => extras.dialogContent === '是否退出当前页面')!
    expect([memoryPhone.current.closed, question.closed]).toEqual([false, false])
    end()
    await submission
    await vi.waitUntil(() => question.closed)
  },
)
