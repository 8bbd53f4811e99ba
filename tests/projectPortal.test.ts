import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { AcceptanceUser } from './support/acceptances'
import { InspectionUser } from './support/inspections'
import { PhoneUser } from './support/person'
import { writePhoto } from './support/photo'
import { waitForStillBox } from './support/plans'
import { startSite, TestPhone } from './support/site'

let server: SampleServer
let phones: TestPhone[]
let manager: PhoneUser
let contractor: InspectionUser
let supervisor: AcceptanceUser

beforeAll(async () => {
  server = await startSite()
  phones = await Promise.all(
    ['13800000006', '13800000003', '13800000002'].map((number) => TestPhone.signedIn(server, number)),
  )
  const photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 800, height: 600 })
  manager = new PhoneUser(phones[0]!, photo)
  contractor = new InspectionUser(phones[1]!, photo)
  supervisor = new AcceptanceUser(phones[2]!, photo)
})

afterAll(async () => {
  await Promise.all(phones.map((phone) => phone.close()))
  await server.close()
})

const PROJECT = '滨江澜庭'
/** A process item with one room on a floor that the supervisor still has to accept. */
const STEP = '卫生间防水第二遍'
const UNIT = '1#楼-2单元'

/** The last request that each tab sends when it loads. */
const TABS = {
  主体进度: 'AppHome/GetProgressListByItem',
  检查问题: 'CheckProblem/GetMonSC2',
  实测实量: 'Measure/GetMeasurePassRate',
  工序验收: 'ProcessAcceptance/GetProcessAcceptanceTimelyPassRate',
  形象进度: 'ReportPointSchedule/GetPage',
  进度计划: 'Schedule/GetScheduleItemList',
  大事记: 'ZEBInspectionBatch/GetInspectionBatchPage',
}
type Tab = keyof typeof TABS
const tabs = Object.keys(TABS) as Tab[]

/** Returns a function that counts the phone's requests by action, since its last call. */
function countRequests({ page }: TestPhone) {
  let asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  return (actions: readonly string[]) => {
    const counts = actions.map((action) => asked.filter((url) => url.endsWith(`/${action}`)).length)
    asked = []
    return counts
  }
}

/**
 * Opens a tab, after the pause that people make. The last tap may have moved the tabs, so that this one is in the same
 * place: without a pause, the portal would ignore the tap as an accidental second one.
 */
async function show({ phone }: PhoneUser, portal: Frame, tab: Tab) {
  await portal.waitForTimeout(500)
  await phone.tap(portal.getByRole('tab', { name: tab, exact: true }))
}
const lateIn = (portal: Frame) => portal.locator('.late').innerText().then(Number)
const box = (portal: Frame, tab: Tab) => portal.locator(`section[aria-label=${tab}]`)

/** Runs `act` and returns the content of the response to the request that it causes. */
async function answerTo<Answer>({ phone: { page } }: PhoneUser, action: string, act: () => Promise<unknown>) {
  const [response] = await Promise.all([page.waitForResponse((each) => each.url().endsWith(`/${action}`)), act()])
  return ((await response.json()) as { PostContent: Answer }).PostContent
}

async function chooseFromList(person: PhoneUser, text: string, route: string) {
  await (await person.phone.view('UILiber/list')).getByText(text, { exact: true }).click()
  return person.page(route)
}

async function openFromHome(name: string) {
  const home = await manager.phone.view('home')
  await home.getByPlaceholder('输入项目名可快速搜索').fill(name)
  const row = home.getByRole('button', { name: new RegExp(`^${name}`) })
  await home.getByText(/区域$/).waitFor()
  if (!(await row.isVisible())) await home.getByText(/区域$/).click()
  await row.click()
  return manager.page('projectPortal')
}

async function openFromMap(person: PhoneUser) {
  const { phone } = person
  await (await phone.view('footerNav')).getByRole('button', { name: '首页' }).click()
  await phone.inFront('home')
  await (await phone.view('home')).getByRole('button', { name: '地图' }).click()
  const map = await person.page('HomeMap')
  await map.getByText(PROJECT, { exact: true }).click()
  const area = map.getByText(`${PROJECT}一标段`)
  const { x, y, width, height } = await waitForStillBox(map, area)
  await phone.page.touchscreen.tap(x + width / 2, y + height / 2)
  return person.page('constructionProjectPortal')
}

const rowsOf = (rows: { Count: number }[]) => rows.reduce((sum, { Count }) => sum + Count, 0)

const allTimeIn = (portal: Frame) => box(portal, '检查问题').getByRole('button', { name: '全部' }).first()

/** Opens the problems tab and reads the counts of all time. Early in January those of the year may still be 0. */
async function countAll(person: PhoneUser, portal: Frame, action: string) {
  await answerTo(person, action, () => show(person, portal, '检查问题'))
  return answerTo<{ Count: number }[]>(person, action, () => person.phone.tap(allTimeIn(portal)))
}

async function answerLateProblem(all: number) {
  const portal = await openFromMap(contractor)
  await expect
    .poll(() => portal.getByRole('tab').allInnerTexts())
    .toEqual(['主体进度', '检查问题', '实测实量', '工序验收'])
  const own = await countAll(contractor, portal, 'AppHome/GetRectificationOrgCheckProblemStatusCount')
  expect(rowsOf(own)).toBeGreaterThan(0)
  expect(rowsOf(own)).toBeLessThan(all)
  await expect.poll(() => lateIn(portal)).toBeGreaterThan(0)
  const late = await lateIn(portal)
  await contractor.phone.tap(portal.locator('.late'))
  const list = await contractor.page('projectProblems')
  await expect.poll(() => list.getByRole('listitem').count()).toBe(late)
  await list.getByRole('listitem').first().click()
  await contractor.say('整改回复', '已按规范整改', true)
}

async function acceptLastRoom() {
  await supervisor.openTodo(STEP)
  await supervisor.takePhoto(0)
  await supervisor.press('验收通过')
  await supervisor.phone.inFront('needHandle')
}

async function chooseStep(portal: Frame) {
  await portal.getByRole('button', { name: '切换工序项' }).click()
  await chooseFromList(manager, STEP, 'projectPortal')
  return portal.getByRole('button', { name: UNIT })
}

it('a project portal leads a manager down to a single photo, and shows what others have done meanwhile', async () => {
  const { phone } = manager
  await (await phone.view('footerNav')).getByRole('button', { name: '首页' }).click()
  await phone.inFront('home')
  const asked = countRequests(phone)
  let portal = await openFromHome(PROJECT)
  const building = await chooseStep(portal)
  await building.getByText('(2/18)层').waitFor()
  expect(asked(Object.values(TABS))).toEqual([2, 0, 0, 0, 0, 0, 0])

  // Tabs keep their choices while others are shown. Only the problems are loaded again.
  const all = await countAll(manager, portal, 'AppHome/GetCheckProblemStatusCount')
  const allTime = allTimeIn(portal)
  await show(manager, portal, '主体进度')
  await box(portal, '主体进度').evaluate((element) => {
    element.scrollTop = 300
  })
  for (const tab of tabs.slice(2)) {
    await show(manager, portal, tab)
    await expect.poll(() => box(portal, tab).innerText()).toMatch(/%|上拉加载更多|实际完成/)
    await phone.inFront('#/projectPortal')
  }
  expect(asked(Object.values(TABS))).toEqual([0, 1, 1, 1, 1, 1, 1])
  for (const tab of tabs) await show(manager, portal, tab)
  await show(manager, portal, '检查问题')
  await phone.inFront('#/projectPortal')
  expect(asked(Object.values(TABS))).toEqual([0, 2, 0, 0, 0, 0, 0])
  await expect.poll(() => allTime.getAttribute('aria-pressed')).toBe('true')

  const late = await lateIn(portal)
  await phone.tap(portal.locator('.late'))
  const problems = await manager.page('fieldInspection')
  await expect.poll(() => problems.getByRole('listitem').count()).toBe(late)
  await manager.goBack('#/projectPortal')

  await Promise.all([answerLateProblem(rowsOf(all)), acceptLastRoom()])

  await show(manager, portal, '主体进度')
  expect(await box(portal, '主体进度').evaluate((element) => element.scrollTop)).toBe(300)
  await building.getByText('(2/18)层').waitFor()
  // Waits for the last response: until then a loading layer may appear and take the press of back.
  await answerTo(manager, TABS.检查问题, () => show(manager, portal, '检查问题'))
  await expect.poll(() => lateIn(portal)).toBe(late - 1)
  await phone.inFront('#/projectPortal')
  await manager.goBack('home')

  portal = await openFromHome(PROJECT)
  const grown = await chooseStep(portal)
  await grown.getByText('(3/18)层').waitFor()
  await expect.poll(() => grown.locator('path.accepted').count()).toBe(1)
  await grown.click()
  const diagram = await manager.page('mainConstructionSchedule')
  // The floor also has another process item in this state, so that the diagram asks for one.
  await diagram.getByRole('button', { name: '2层的全部工序' }).click()
  const photos = await chooseFromList(manager, STEP, 'acceptancePhotoList')
  await photos
    .getByRole('button', { name: /1#楼-2-20/ })
    .first()
    .click()
  const photo = await manager.page('acceptancePhotoDetail')
  await photo.getByText(new RegExp(`-${STEP}$`)).waitFor()
  await photo.getByText(/^1#楼-2-20\d/).waitFor()
  await manager.goBack('#/acceptancePhotoList')
  await manager.goBack('#/mainConstructionSchedule')

  const menu = async (entry: string) => {
    await phone.page.getByRole('button', { name: '更多' }).last().click()
    await (await phone.view('titleList')).getByText(entry).click()
  }
  await menu('工序进度')
  await (await manager.page('progressSummary')).getByText('17层').waitFor()
  await manager.goBack('#/mainConstructionSchedule')
  await menu('形象进度')
  const reports = await manager.page('homeImageProgress')
  await reports.locator('article').first().waitFor()
  for (const text of await reports.locator('article').allInnerTexts()) expect(text).toContain('1#楼')
  for (const route of ['#/mainConstructionSchedule', '#/projectPortal', 'home']) await manager.goBack(route)
})

it('a project portal opens the tab that was asked for, and loads a tab without data again each time it is shown', async () => {
  const { phone } = manager
  await (await phone.view('footerNav')).getByRole('button', { name: '首页' }).click()
  await phone.inFront('home')
  const asked = countRequests(phone)
  const actions = [TABS.主体进度, 'Schedule/GetSchedulePageList']
  await box(await openFromHome('望海苑'), '主体进度')
    .getByText('暂无数据')
    .waitFor()
  // Waits until the loading layer has gone: it would take the press of back.
  await manager.page('projectPortal')
  await manager.goBack('home')
  asked([])
  const home = await phone.view('home')
  await home.evaluate(() => {
    const { NativeUtil } = window
    NativeUtil.session('areaPoint', { ...(NativeUtil.session('areaPoint') as object), tabIndex: 7 })
  })
  let portal = await manager.open('projectPortal')
  await box(portal, '进度计划').getByText('无计划信息').waitFor()
  expect(asked(actions)).toEqual([0, 1])
  await show(manager, portal, '大事记')
  await box(portal, '大事记').getByText('暂无数据').waitFor()
  await answerTo(manager, 'Schedule/GetSchedulePageList', () => show(manager, portal, '进度计划'))
  expect(asked(actions)).toEqual([0, 1])
  await phone.inFront('#/projectPortal')
  await manager.goBack('home')

  // Without a project, the portal must send no requests.
  await home.evaluate(() => window.NativeUtil.session('areaPoint', null))
  portal = await manager.open('projectPortal')
  await portal.getByText('无工序验收项信息').waitFor()
  await show(manager, portal, '检查问题')
  await box(portal, '检查问题').getByRole('button', { name: '全部' }).first().click()
  await show(manager, portal, '大事记')
  await box(portal, '大事记').getByText('暂无数据').waitFor()
  expect(asked([...Object.values(TABS), 'AppHome/GetCheckProblemStatusCount'])).toEqual(Array(8).fill(0))
})
