import { afterAll, beforeAll, expect, it } from 'vitest'
import { sampleId } from '../server/company/records'
import type { SampleServer } from '../server/start'
import { breakNetwork } from './support/brokenLine'
import { PhoneUser } from './support/person'
import { startSite, TestPhone } from './support/site'

const LIST = 'foundationDitchMonitor'
const DETAIL = 'foundationDitchMonitorDetail'

let server: SampleServer
let reviewer: PhoneUser
let supervisor: PhoneUser

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(['13800000001', '13800000002'].map((number) => TestPhone.signedIn(server, number)))
  ;[reviewer, supervisor] = phones.map((phone) => new PhoneUser(phone, '')) as [PhoneUser, PhoneUser]
})

afterAll(async () => {
  await Promise.all([reviewer, supervisor].map(({ phone }) => phone.close()))
  await server.close()
})

it('a pit observation that is rejected leaves the to-dos, and users who got a copy can read it but not decide', async () => {
  const todos = await reviewer.openTodos()
  const todo = reviewer.rows(todos, '基坑监测 JK-滨江东侧').first()
  const code = /JK-\S+/.exec(await todo.innerText())![0]
  await todo.click()
  const detail = await reviewer.page(DETAIL)
  await detail.getByText(/^逾期.*观测$/).waitFor()
  await detail.getByRole('button', { name: '审核不通过', exact: true }).click()
  const opinion = await reviewer.page('foundationDitchMonitorChildCommit')
  await opinion.getByPlaceholder('请输入审批意见').fill('锚索轴力与上期不连续，请复测')
  await opinion.getByRole('button', { name: '提交' }).click()
  await reviewer.page(DETAIL)
  await detail.getByRole('button', { name: '审核通过', exact: true }).waitFor({ state: 'detached' })
  await detail.getByText('审核不通过', { exact: true }).waitFor()
  await reviewer.goBack('needHandle')
  await reviewer.rows(todos, code).waitFor({ state: 'detached' })

  const list = await reviewer.open(LIST)
  await reviewer.rows(list, 'JK-').first().waitFor()
  expect(await reviewer.rows(list, code).count()).toBe(0)
  await list.getByRole('tab', { name: '已办' }).click()
  await reviewer.rows(list, code).filter({ hasText: '审核不通过' }).waitFor()

  const copies = await supervisor.open(LIST)
  await copies.getByRole('tab', { name: '抄送' }).click()
  await supervisor.rows(copies, code).click()
  const copy = await supervisor.page(DETAIL)
  await copy.getByText('基坑监测报告.pdf').waitFor()
  expect(await copy.getByRole('button', { name: /^审核/ }).count()).toBe(0)
})

it('an approval whose response was lost shows on the observation when the reviewer goes back', async () => {
  const list = await reviewer.open(LIST)
  await reviewer.rows(list, '待审核').first().click()
  const detail = await reviewer.page(DETAIL)
  await detail.getByRole('button', { name: '审核通过', exact: true }).click()
  const opinion = await reviewer.page('foundationDitchMonitorChildCommit')
  const mend = breakNetwork(server, { action: 'FoundationPit/Passed', after: true })
  await opinion.getByRole('button', { name: '提交' }).click()
  await reviewer.phone.waitForToast('提交失败')
  mend()
  await reviewer.goBack(DETAIL)
  await detail.getByRole('button', { name: '审核通过', exact: true }).waitFor({ state: 'detached' })
  await detail.getByText('审核通过', { exact: true }).waitFor()
})

it('a photo tile of a pit opens the viewer at its own observation, among the photos of all observations', async () => {
  const project = await (
    await reviewer.phone.view(LIST)
  ).evaluate(() =>
    (window as unknown as { NativeUtil: { storage<T>(key: string): T } }).NativeUtil.storage<string>('NowProject'),
  )
  const { ProID } = JSON.parse(project) as { ProID: string }
  await reviewer.phone.open(`foundationDitchMonitorPlan?id=${sampleId(`pit ${ProID} 东侧`)}`)
  const plan = await reviewer.page('foundationDitchMonitorPlan')
  await plan.getByRole('button', { name: '第3张' }).click()
  await reviewer.phone.inFront('#/pictureView?session=_f_p_s_b_i_s_k_&index=6')
})
