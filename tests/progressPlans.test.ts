import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { ProblemUser } from './support/followUp'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let people: ProblemUser[]

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    ['13800000003', '13800000001', '13800000002'].map((number) => TestPhone.signedIn(server, number)),
  )
  const photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  people = phones.map((phone) => new ProblemUser(phone, photo))
})

afterAll(async () => {
  await Promise.all(people.map(({ phone }) => phone.close()))
  await server.close()
})

const NODE = '五层以下外窗安装'
const REPORT = ['进度汇报']
const REVIEW = ['审核通过', '审核不通过']

interface Standing {
  /** The user who has to act on the node, and the actions that it offers him. */
  turn: ProblemUser | null
  actions: string[]
  /** The node's state in the timeline, and the completion rate in the list of buildings. */
  state: string
  rate: string
  /** Who got a message about the last step, and its title. */
  told: [person: ProblemUser, news: string]
}

/** The number of other to-dos that each user has. */
const others = new Map<ProblemUser, number>()

async function tasksOf(person: ProblemUser): Promise<number> {
  const tab = (await person.phone.view('footerNav')).getByRole('button', { name: '待办' })
  return Number.parseInt(await tab.innerText(), 10) || 0
}

/** Expects all pages to show the same state of the node to all users. */
async function expectStanding(ids: { node: string; plan: string }, { turn, actions, state, rate, told }: Standing) {
  await Promise.all(
    people.map(async (person) => {
      const own = person === turn ? 1 : 0
      const todos = await person.openTodos()
      await expect.poll(() => person.rows(todos, NODE).count()).toBe(own)
      await expect.poll(() => tasksOf(person)).toBe(others.get(person)! + own)

      const waiting = await person.open('progressTodoList')
      await waiting.getByText(/^暂无|没有待办/).waitFor()
      await expect.poll(() => person.rows(waiting, NODE).count()).toBe(own)
      const buildings = await person.open('progressManagement')
      await person.rows(buildings, '1#楼').getByText(rate).waitFor()
      const plan = await person.open(`progressPlan?id=${ids.plan}`)
      await person.rows(plan, NODE).getByText(state).waitFor()
      const node = await person.open(`progressDetail?id=${ids.node}`)
      await node.getByText('汇报记录').waitFor()
      await expect.poll(() => node.locator('footer').getByRole('button').allInnerTexts()).toEqual(own ? actions : [])
      if (person === told[0]) {
        const messages = await person.open('console/messageList')
        await person.rows(messages, NODE).filter({ hasText: told[1] }).first().waitFor()
        await person.goBack('#/progressDetail')
      }
      for (const page of ['#/progressPlan', '#/progressManagement', '#/progressTodoList', 'needHandle'])
        await person.goBack(page)
    }),
  )
}

async function write(person: ProblemUser, route: string, text: string): Promise<Frame> {
  const form = await person.page(route)
  await form.getByRole('textbox').fill(text)
  return form
}

async function submit(person: ProblemUser, form: Frame) {
  await form.getByRole('button', { name: '提交' }).click()
  return person.page('progressDetail')
}

const figures = async (page: Frame) => (await page.locator('dd').allInnerTexts()).map((text) => text.trim())

it('a node of a progress plan is reported, rejected, reported again and accepted, and all users see its state', async () => {
  const [principal, reviewer] = people as [ProblemUser, ProblemUser]
  for (const person of people) {
    const todos = await person.openTodos()
    await todos.getByRole('listitem').first().waitFor()
    // Waits for the number on the tab, which may come later than the list.
    await expect.poll(() => tasksOf(person)).toBeGreaterThan(0)
    others.set(person, (await tasksOf(person)) - Number(person === principal))
  }
  await (await principal.phone.view('footerNav')).getByRole('button', { name: '工作台' }).click()
  await principal.phone.inFront('console')
  await principal.phone.tap(
    (await principal.phone.view('console')).getByRole('button', { name: '进度计划', exact: true }),
  )
  const plans = await principal.page('progressManagement')
  await principal.rows(plans, '1#楼').getByText('63%').waitFor()
  await principal.rows(plans, '1#楼').click()
  const plan = await principal.page('progressPlan')
  await principal.rows(plan, NODE).getByRole('button').click()
  const node = await principal.page('progressDetail')
  await expect.poll(() => figures(plan)).toEqual(['12', '7', '3'])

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
  const [, planId, nodeId] = await node.evaluate(() =>
    /progressPlan\?id=([\w-]+).*progressDetail\?id=([\w-]+)/.exec(
      JSON.stringify(window.NativeUtil.session('SESSION_0')),
    )!,
  )
  const ids = { plan: planId!, node: nodeId! }
  await principal.goBack('#/progressPlan')
  await principal.rows(plan, NODE).getByText('汇报中').waitFor()
  await principal.goBack('#/progressManagement')
  await principal.goBack('console')
  await expectStanding(ids, {
    turn: reviewer,
    actions: REVIEW,
    state: '汇报中',
    rate: '63%',
    told: [reviewer, '进度汇报待审核'],
  })

  await principal.rows(await reviewer.openTodos(), NODE).click()
  const reviewed = await reviewer.page('progressDetail')
  await reviewed.getByRole('button', { name: '第2张', exact: true }).click()
  await reviewer.phone.inFront('#/pictureView')
  await reviewer.goBack('#/progressDetail')
  await reviewed.getByRole('button', { name: '审核不通过' }).click()
  await submit(reviewer, await write(reviewer, 'progressReview', '北立面缺一层'))
  await reviewed.getByText('审核不通过：').waitFor()
  await reviewer.goBack('needHandle')
  await expectStanding(ids, {
    turn: principal,
    actions: REPORT,
    state: '审核不通过',
    rate: '63%',
    told: [principal, '进度汇报审核不通过'],
  })

  await principal.rows(await principal.openTodos(), NODE).click()
  await (await principal.page('progressDetail')).getByRole('button', { name: '进度汇报' }).click()
  await submit(principal, await write(principal, 'progressReport', '已补齐'))
  await principal.goBack('needHandle')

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
  await expectStanding(ids, {
    turn: null,
    actions: [],
    state: '实际完成',
    rate: '67%',
    told: [principal, '进度节点已完成'],
  })

  await expect.poll(async () => figures(await principal.open(`progressPlan?id=${ids.plan}`))).toEqual(['12', '8', '3'])
})
