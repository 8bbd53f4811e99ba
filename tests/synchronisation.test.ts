/*
 * Runs synchronisations on a test phone against a sample server and checks that local records are
 * sent once, that failures are named and that other pages stay usable meanwhile. The tests share
 * one server, one phone and the workbench frame, and their order matters: the first test kills the
 * phone and puts a restarted one into the shared variables, and agrees there to use mobile data,
 * which the later tests build on. Records are written straight into the phone's tables through the
 * page's `DBUtils`, while faults on the server delay or refuse chosen actions. Results are read
 * from the texts on the pages or by counting rows in the tables.
 */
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
let phone: TestPhone
let workbench: Frame

beforeAll(async () => {
  server = await startSite()
  phone = await TestPhone.signedIn(server, '13800000001')
  workbench = await phone.view('#/index')
  // Waits for the first synchronisation, which starts by itself.
  await workbench.getByText('数据同步', { exact: true }).waitFor()
})

// Also runs after a failed test, so that its faults don't spoil the next one.
afterEach(() => server.faults.clear())

afterAll(async () => {
  await phone.close()
  await server.close()
})

/** Stores problems that wait to be sent, as if they had been registered without a network. */
const queueProblems = (page: Frame, descriptions: string[]) =>
  page.evaluate(async (descriptions) => {
    const { DBUtils } = window as unknown as Page
    // Needs at least one project in the table, which is why `beforeAll` waits for the first
    // synchronisation.
    const [project] = await DBUtils.sql.select<{ ProID: string }>('t_projects')
    // The key is made from the description, so descriptions must differ for each record to have a
    // key of its own.
    await DBUtils.saveRecords(
      't_local_check',
      'saveLocalTime',
      descriptions.map((ProblemDescription) => ({
        saveLocalTime: `key of ${ProblemDescription}`,
        ProID: project!.ProID,
        ProblemType: 1,
        Status: 1,
        ProblemDescription,
        missionStatus: 200,
        pics: [],
      })),
    )
  }, descriptions)

/** How often the phone stores the problem as one from the server, and how often as one that waits to be sent. */
const placesOf = (page: Frame, ProblemDescription: string) =>
  page.evaluate(async (ProblemDescription) => {
    const { DBUtils } = window as unknown as Page
    // Counts rows instead of looking for one, so that a doubled record shows up as 2.
    const count = async (table: string) => (await DBUtils.sql.select(table, { ProblemDescription })).length
    return { arrived: await count('t_check_problem'), waiting: await count('t_local_check') }
  }, ProblemDescription)

/** Starts a synchronisation. Agrees to use mobile data, which the phone asks because it doesn't know its connection. */
async function synchronise() {
  await phone.open('console/synchronization')
  const question = await phone.view('dialog')
  await question.getByText('立即同步', { exact: true }).click()
  // Waits until the dialog has faded out: until then it takes the back key.
  await phone.inFront(PAGE)
  return phone.view(PAGE)
}

/** Starts a synchronisation when the user has already agreed to use mobile data. */
async function openAgain() {
  await phone.open('console/synchronization')
  return phone.view(PAGE)
}

test('a problem is neither lost nor doubled if the browser is killed while the server stores it', async () => {
  await queueProblems(workbench, ['地下室渗水'])
  // The delay of 60 seconds is far longer than the 300 ms before the kill, so the phone dies
  // without having seen an answer.
  server.faults.add({ action: 'CheckProblem/BatchCreate', after: true, delay: 60_000 })
  // Starts to listen before the synchronisation begins, as the request could otherwise pass
  // unnoticed.
  const answer = phone.page.waitForRequest((request) => request.url().endsWith('CheckProblem/BatchCreate'))
  await synchronise()
  await answer
  await phone.page.waitForTimeout(300)
  await phone.kill()
  // Without this, the second attempt would be held up by the same delay.
  server.faults.clear()

  // The same folder keeps the stored records and the login, so this is a restart and not a new
  // phone. The old frame died with the browser, so `workbench` has to be fetched again below.
  phone = await TestPhone.start(server.url, { folder: phone.folder })
  await phone.inFront('#/index')
  workbench = await phone.view('#/index')
  await workbench.getByText('1 条未上传').waitFor()
  // The phone got no answer, so it must still hold the record as waiting.
  expect(await placesOf(workbench, '地下室渗水')).toEqual({ arrived: 0, waiting: 1 })
  await synchronise()
  await phone.inFront('#/index')
  // A lost record would give `arrived: 0`, one that was stored twice `arrived: 2`.
  expect(await placesOf(workbench, '地下室渗水')).toEqual({ arrived: 1, waiting: 0 })
})

test('a synchronisation goes on behind other pages, and names a refused record with a button that leads to it', async () => {
  await queueProblems(workbench, ['栏杆松动'])
  server.faults.add({ action: 'CheckProblem/BatchCreate', state: 2, msg: '责任单位已停用' })
  let release = () => {}
  // Holds the synchronisation at the floors until `release` is called, which leaves time to go to
  // another page and back.
  server.faults.add({
    action: 'AppSynchronize/SynchronizeFloorList',
    until: new Promise<void>((resolve) => {
      release = resolve
    }),
  })
  const page = await openAgain()
  await page.getByText('正在同步：同步项目基础数据').waitFor()
  await phone.page.goBack()
  await phone.inFront('#/index')
  release()
  await phone.open('console/synchronization')
  // `page` is still the frame from before going back, so this also shows that the page lived on in
  // the background.
  await page.getByText('同步未全部完成').waitFor()
  await page.getByText('责任单位已停用').waitFor()

  await page.getByRole('button', { name: '去处理' }).click()
  const drafts = await phone.view('#/draftList')
  await drafts.getByText('栏杆松动').waitFor()
  // Removes the refused record behind the page's back. The message about it must then disappear
  // once the page is in front again.
  await workbench.evaluate(() =>
    (window as unknown as Page).DBUtils.sql.delete('t_local_check', { missionStatus: 200 }),
  )
  await phone.page.goBack()
  await page.getByText('责任单位已停用').waitFor({ state: 'detached' })
  server.faults.clear()
  // The phone doesn't ask about mobile data again.
  await page.getByRole('button', { name: '数据同步' }).click()
  // The page leaves by itself after a complete synchronisation, so the workbench in front means
  // success.
  await phone.inFront('#/index')
})

test('a picture that never loads does not keep new records from being sent', async () => {
  let release = () => {}
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  // The route stays for the following tests too. By then `released` is resolved, so it aborts such
  // requests at once.
  await phone.context.route('https://elsewhere.test/**', async (route) => {
    await released
    await route.abort()
  })
  // Gives a person a picture at the address that doesn't answer, so that the next synchronisation
  // gets stuck at the pictures.
  await workbench.evaluate(() =>
    (window as unknown as Page).DBUtils.saveRecords('t_personnel_company', 'id', {
      id: 'somebody',
      headimg: 'https://elsewhere.test/head.jpg',
    }),
  )
  const page = await openAgain()
  await page.getByText('正在同步：下载图片').waitFor()
  await phone.page.goBack()
  await phone.inFront('#/index')
  // Stored only while the pictures are already being loaded, so the running synchronisation has to
  // send it in addition.
  await queueProblems(workbench, ['墙面开裂'])
  await phone.open('console/synchronization')
  await expect.poll(async () => (await placesOf(workbench, '墙面开裂')).waiting).toBe(0)
  // The picture is still pending here, which proves that the record didn't have to wait for it.
  await page.getByText('正在同步：下载图片').waitFor()
  release()
  await phone.inFront('#/index')
})

test('a table that could not be downloaded is named until it arrives, and a message leads to the drafts', async () => {
  // Status 0 makes this a draft, unlike the 200 of the records that wait to be sent.
  await workbench.evaluate(() =>
    (window as unknown as Page).DBUtils.saveRecords('t_local_check', 'saveLocalTime', {
      saveLocalTime: 'draft',
      ProblemType: 1,
      ProblemDescription: '门窗划伤',
      missionStatus: 0,
      pics: [],
    }),
  )
  server.faults.add({ action: 'AppSynchronize/SynchronizeFloorList', state: 2, msg: '稍后再试' })
  const answer = async (text: string) => (await phone.view('dialog')).getByText(text, { exact: true }).click()
  const page = await openAgain()
  await page.getByText('同步未全部完成').waitFor()
  await answer('查看草稿')
  await (await phone.view('#/draftList')).getByText('门窗划伤').waitFor()
  // Two steps back: from the drafts to the synchronisation page, and from there to the workbench.
  await phone.page.goBack()
  await phone.inFront(PAGE)
  await phone.page.goBack()
  await phone.inFront('#/index')
  await workbench.getByText('同步楼层 未完成').waitFor()

  server.faults.clear()
  // The phone doesn't ask about mobile data again.
  await phone.open('console/synchronization')
  await answer('知道了')
  await phone.inFront('#/index')
  // The plain label is back in place of the one that named the unfinished table.
  await workbench.getByText('数据同步', { exact: true }).waitFor()
})
