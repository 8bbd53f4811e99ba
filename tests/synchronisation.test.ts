import type { Frame } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import type { DBUtils } from '../src/db'
import { startSite, TestPhone } from './support/site'

interface Page {
  DBUtils: typeof DBUtils
}

const PAGE = '#/console/synchronization'

let server: SampleServer

beforeAll(async () => { server = await startSite() })
afterEach(() => server.faults.clear())
afterAll(() => server.close())

async function signedIn() {
  const phone = await TestPhone.signedIn(server, '13800000001')
  const workbench = await phone.view('#/index')
  // A first synchronisation runs by itself.
  await workbench.getByText('数据同步', { exact: true }).waitFor()
  return { phone, workbench }
}

/** As if somebody had registered problems in a basement. */
const queueProblems = (page: Frame, descriptions: string[]) => page.evaluate(async (descriptions) => {
  const { DBUtils } = window as unknown as Page
  const [project] = await DBUtils.sql.select<{ ProID: string }>('t_projects')
  await DBUtils.saveRecords('t_local_check', 'saveLocalTime', descriptions.map((ProblemDescription) => ({
    saveLocalTime: `key of ${ProblemDescription}`, ProID: project!.ProID, ProblemType: 1, Status: 1, ProblemDescription,
    missionStatus: 200, pics: [],
  })))
}, descriptions)

/** How often the record stands in the phone's copy of what the server has, and how often it still waits. */
const placesOf = (page: Frame, ProblemDescription: string) => page.evaluate(async (ProblemDescription) => {
  const { DBUtils } = window as unknown as Page
  const count = async (table: string) => (await DBUtils.sql.select(table, { ProblemDescription })).length
  return { arrived: await count('t_check_problem'), waiting: await count('t_local_check') }
}, ProblemDescription)

/** The browser of the tests doesn't tell its connection, and that may be a dear one. */
async function synchronise(phone: TestPhone) {
  await phone.open('console/synchronization')
  const question = await phone.view('dialog')
  await question.getByText('立即同步', { exact: true }).click()
  // A question that is still fading takes the back key.
  await phone.inFront(PAGE)
  return phone.view(PAGE)
}

test('a browser that is killed while the server takes a record loses and doubles nothing', async () => {
  const { phone, workbench } = await signedIn()
  await queueProblems(workbench, ['地下室渗水'])
  server.faults.add({ action: 'CheckProblem/BatchCreate', after: true, delay: 60_000 })
  const answer = phone.page.waitForRequest((request) => request.url().endsWith('CheckProblem/BatchCreate'))
  await synchronise(phone)
  await answer
  await phone.page.waitForTimeout(300)
  await phone.kill()
  server.faults.clear()

  const again = await TestPhone.start(server.url, { folder: phone.folder })
  await again.inFront('#/index')
  const bench = await again.view('#/index')
  await bench.getByText('1 条未上传').waitFor()
  expect(await placesOf(bench, '地下室渗水')).toEqual({ arrived: 0, waiting: 1 })
  await synchronise(again)
  await again.inFront('#/index')
  expect(await placesOf(bench, '地下室渗水')).toEqual({ arrived: 1, waiting: 0 })
  await again.close()
})

test('it goes on behind other pages, names what the server refuses and leads there', async () => {
  const { phone, workbench } = await signedIn()
  await queueProblems(workbench, ['栏杆松动'])
  server.faults.add({ action: 'CheckProblem/BatchCreate', state: 2, msg: '责任单位已停用' })
  server.faults.add({ action: 'AppSynchronize/SynchronizeFloorList', delay: 1500 })
  const page = await synchronise(phone)
  await page.getByText('正在同步：同步项目基础数据').waitFor()
  await phone.page.goBack()
  await phone.inFront('#/index')
  await phone.open('console/synchronization')
  await page.getByText('同步未全部完成').waitFor()
  await page.getByText('责任单位已停用').waitFor()

  await page.getByRole('button', { name: '去处理' }).click()
  const drafts = await phone.view('#/draftList')
  await drafts.getByText('栏杆松动').waitFor()
  await workbench.evaluate(() => (window as unknown as Page).DBUtils.sql.delete('t_local_check', { missionStatus: 200 }))
  await phone.page.goBack()
  await page.getByText('责任单位已停用').waitFor({ state: 'detached' })
  server.faults.clear()
  // The answer of a moment ago still holds.
  await page.getByRole('button', { name: '数据同步' }).click()
  await phone.inFront('#/index')
  await phone.close()
})

test('what could not be brought stays named until it is there, and drafts are named with the way to them', async () => {
  const { phone, workbench } = await signedIn()
  await workbench.evaluate(() => (window as unknown as Page).DBUtils.saveRecords('t_local_check', 'saveLocalTime',
    { saveLocalTime: 'draft', ProblemType: 1, ProblemDescription: '门窗划伤', missionStatus: 0, pics: [] }))
  server.faults.add({ action: 'AppSynchronize/SynchronizeFloorList', state: 2, msg: '稍后再试' })
  const answer = async (text: string) => (await phone.view('dialog')).getByText(text, { exact: true }).click()
  const page = await synchronise(phone)
  await page.getByText('同步未全部完成').waitFor()
  await answer('查看草稿')
  await (await phone.view('#/draftList')).getByText('门窗划伤').waitFor()
  await phone.page.goBack()
  await phone.inFront(PAGE)
  await phone.page.goBack()
  await phone.inFront('#/index')
  await workbench.getByText('同步楼层 未完成').waitFor()

  server.faults.clear()
  // The answer of a moment ago still holds.
  await phone.open('console/synchronization')
  await answer('知道了')
  await phone.inFront('#/index')
  await workbench.getByText('数据同步', { exact: true }).waitFor()
  await phone.close()
})
