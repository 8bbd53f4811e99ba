import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { FollowUp } from './support/followUp'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let people: FollowUp[]

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(['13800000003', '13800000001', '13800000002'].map((number) => TestPhone.signedIn(server, number)))
  const photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  people = phones.map((phone) => new FollowUp(phone, photo))
})

afterAll(async () => {
  await Promise.all(people.map(({ phone }) => phone.close()))
  await server.close()
})

const NODE = '外墙保温完成'
const REPORT = ['进度汇报']
const REVIEW = ['审核通过', '审核不通过']

/** Whose turn it is, by the to-dos of everybody and by what the node offers him. */
async function expectTurn(id: string, turn: FollowUp | null, actions: string[]) {
  await Promise.all(people.map(async (person) => {
    const todos = await person.todos()
    await expect.poll(() => person.rows(todos, NODE).count()).toBe(person === turn ? 1 : 0)
    const node = await person.open(`progressDetail?id=${id}`)
    await node.getByText('汇报记录').waitFor()
    expect(await node.locator('footer').getByRole('button').allInnerTexts()).toEqual(person === turn ? actions : [])
    await person.goBack('needHandle')
  }))
}

async function write(person: FollowUp, route: string, text: string): Promise<Frame> {
  const form = await person.page(route)
  await form.getByRole('textbox').fill(text)
  return form
}

async function submit(person: FollowUp, form: Frame) {
  await form.getByRole('button', { name: '提交' }).click()
  return person.page('progressDetail')
}

const figures = async (page: Frame) => (await page.locator('dd').allInnerTexts()).map((text) => text.trim())

it('a node is reported, turned down, reported again and accepted, by those who are named for it', async () => {
  const [principal, reviewer] = people as [FollowUp, FollowUp]
  await (await principal.phone.view('console')).getByRole('button', { name: '进度计划', exact: true }).click()
  const plans = await principal.page('progressManagement')
  await principal.rows(plans, '1#楼').getByText('63%').waitFor()
  await principal.rows(plans, '1#楼').click()
  const plan = await principal.page('progressPlan')
  await principal.rows(plan, NODE).getByRole('button').click()
  const node = await principal.page('progressDetail')
  await expect.poll(() => figures(plan)).toEqual(['11', '7', '3'])

  await node.getByRole('button', { name: '进度汇报' }).click()
  let form = await write(principal, 'progressReport', '南立面已完成')
  await form.getByRole('switch', { name: '节点已完成' }).click()
  await submit(principal, form)
  await node.getByText('阶段汇报：').waitFor()

  await node.getByRole('button', { name: '进度汇报' }).click()
  form = await write(principal, 'progressReport', '四面都已完成')
  for (let count = 0; count < 2; count++) await principal.addPhoto(form.locator('.pic-add'), 'progressReport')
  await principal.choosePerson('progressReport', '审核人', '周敏')
  await submit(principal, form)
  await node.getByText('完成汇报：').waitFor()
  const id = await node.evaluate(() => /progressDetail\?id=([\w-]+)/.exec(JSON.stringify(window.NativeUtil.session('SESSION_0')))![1]!)
  await principal.goBack('#/progressPlan')
  await principal.rows(plan, NODE).getByText('汇报中').waitFor()
  await principal.goBack('#/progressManagement')
  await principal.goBack('console')
  await expectTurn(id, reviewer, REVIEW)

  await principal.rows(await reviewer.todos(), NODE).click()
  const reviewed = await reviewer.page('progressDetail')
  await reviewed.getByRole('button', { name: '第2张', exact: true }).click()
  await reviewer.phone.inFront('#/pictureView')
  await reviewer.goBack('#/progressDetail')
  await reviewed.getByRole('button', { name: '审核不通过' }).click()
  await submit(reviewer, await write(reviewer, 'progressReview', '北立面缺一层'))
  await reviewed.getByText('审核不通过：').waitFor()
  await reviewer.goBack('needHandle')
  await expectTurn(id, principal, REPORT)

  await principal.rows(await principal.todos(), NODE).click()
  await (await principal.page('progressDetail')).getByRole('button', { name: '进度汇报' }).click()
  await submit(principal, await write(principal, 'progressReport', '已补齐'))
  await principal.goBack('needHandle')
  await expectTurn(id, reviewer, REVIEW)

  const todos = await reviewer.open('progressTodoList')
  await reviewer.rows(todos, NODE).getByText('待审核').waitFor()
  await reviewer.rows(todos, NODE).click()
  await (await reviewer.page('progressDetail')).getByRole('button', { name: '审核通过' }).click()
  await submit(reviewer, await write(reviewer, 'progressReview', '合格'))
  await reviewer.goBack('#/progressTodoList')
  await reviewer.rows(todos, NODE).waitFor({ state: 'detached' })
  await todos.getByRole('tab', { name: '已办' }).click()
  await reviewer.rows(todos, NODE).getByText('审核通过').waitFor()
  await reviewer.goBack('needHandle')
  await expectTurn(id, null, [])

  const after = await principal.open('progressManagement')
  await principal.rows(after, '1#楼').getByText('67%').waitFor()
  await principal.rows(after, '1#楼').click()
  await expect.poll(async () => figures(await principal.page('progressPlan'))).toEqual(['11', '8', '3'])
})
