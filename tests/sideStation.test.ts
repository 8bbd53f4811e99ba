/*
 * Plays the life of one side-station record on three phones that share a sample server. The
 * supervisor begins it offline, his phone is killed and started again, and the record is sent.
 * Then the colleague who takes it over completes it while the contractor rectifies the problem
 * raised with it, and at the end the supervisor closes that problem and looks at the finished
 * record. The step functions pass nothing to each other: they work on the variables filled in
 * beforeAll and on what earlier steps left on the server and the phones, so their order matters.
 */
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakNetwork } from './support/brokenLine'
import { ProblemUser } from './support/followUp'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'
import { SideStationUser, writeVideo } from './support/watching'

const TYPE = ['主体结构', '混凝土工程', '楼板混凝土浇筑']
const PLACE = '1单元 2层'
/**
 * Rows of the problem are found by this text, not by the description given to raiseProblem().
 */
const PROBLEM = '旁站登记问题'

let server: SampleServer
let supervisor: SideStationUser
let colleague: SideStationUser
let contractor: ProblemUser
let photo: string
let video: string

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    ['13800000002', '13900000040', '13800000003'].map((number) => TestPhone.signedIn(server, number)),
  )
  // The phones stand in the order of the numbers above, so moving a number there gives its phone
  // to another user here.
  const [first, second, third] = phones as [TestPhone, TestPhone, TestPhone]
  // The photo serves all three users, though it lies in the first phone's folder, which
  // sendAfterKill() uses again.
  photo = await writePhoto(first.page, join(first.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  video = await writeVideo(first.page, join(first.folder, 'film.webm'))
  supervisor = new SideStationUser(first, photo)
  colleague = new SideStationUser(second, photo)
  contractor = new ProblemUser(third, photo)
  // Waits for the colleague's first synchronisation, which starts by itself.
  await (await second.view('console')).getByText('数据同步', { exact: true }).waitFor()
})

afterAll(async () => {
  // Reads the variable at this point, so it closes the phone that sendAfterKill() started, not the
  // killed one.
  await Promise.all([supervisor, colleague, contractor].map(({ phone }) => phone.close()))
  await server.close()
})

/**
 * Expects the record's state on the first tab (stored on the phone) and the second one (server); null: not listed
 * there.
 */
async function expectListed(watcher: SideStationUser, ...states: (string | null)[]) {
  const list = await watcher.page('stationManagementIndex')
  // The position of a state is the index of its tab: ('待上传', null) wants one row on the first tab
  // and none on the second. With a single state the second tab isn't visited.
  for (const [place, state] of states.entries()) {
    await list.getByRole('tab').nth(place).click()
    await watcher.waitForList(list)
    const row = watcher.rows(list, PLACE)
    // Exactly one row is wanted, so a duplicate fails as well as a missing record.
    await expect.poll(() => row.count()).toBe(state ? 1 : 0)
    if (state) await row.getByText(state).waitFor()
  }
  return list
}

/** Expects the problem's state in the contractor's list, and whether it is one of his to-dos. */
async function expectAtContractor(state: string, isTodo: boolean) {
  const todos = await contractor.openTodos()
  await expect.poll(() => contractor.rows(todos, PROBLEM).count()).toBe(isTodo ? 1 : 0)
  const list = await contractor.open('fieldInspection')
  await contractor.rows(list, PROBLEM).first().getByText(state).waitFor()
  await contractor.goBack('needHandle')
}

/** The supervisor records a part of the checks without a network, and hands the rest over to a colleague. */
async function watchOffline() {
  await supervisor.phone.context.setOffline(true)
  await supervisor.begin(TYPE, '1#楼-1', '2层')
  await supervisor.mark()
  await supervisor.judge({
    模板与支撑: { photo: true },
    钢筋与预埋: {},
    混凝土坍落度: { video, note: '每车目测' },
    振捣与分层: { passed: false, note: '局部漏振' },
  })
  // Four of the six checks have a verdict now. The failed one counts too, and so does the one
  // given without a photo or note.
  await expect.poll(() => supervisor.cellText('施工情况')).toBe('待检查（4/6）')
  // Fills three of the seven values. The entry "0" must count as a value, or the cell would show
  // 2/7.
  await supervisor.measure({ 坍落度: '180', 入模温度: '0', 分层厚度: '300' })
  await expect.poll(() => supervisor.cellText('检测数据')).toBe('待检查（3/7）')
  await supervisor.raiseProblem('砺石建设工程有限公司', '高建军', '局部振捣不密实')
  await supervisor.choosePerson('stationAdd', '交接人', '赵伟')
  await supervisor.tapTitleButton('提交')
  await supervisor.phone.waitForToast('当前无网络，已保存为待上传')
  await expectListed(supervisor, '待上传', null)
}

async function sendAfterKill() {
  const { folder } = supervisor.phone
  await supervisor.phone.kill()
  // Starts on the old folder, which holds the unsent record, and replaces the shared variable:
  // later steps would otherwise drive the killed phone.
  supervisor = new SideStationUser(await TestPhone.start(server.url, { folder }), photo)
  await supervisor.phone.inFront('console')
  const waiting = (await supervisor.phone.view('console')).getByText('1 条未上传')
  await waiting.waitFor()
  await supervisor.synchronise()
  await waiting.waitFor({ state: 'detached' })
}

async function expectHandedOver() {
  await supervisor.open('stationManagementIndex')
  const list = await expectListed(supervisor, '交接中', '交接中')
  await supervisor.rows(list, PLACE).getByText('存在问题').waitFor()
  await supervisor.goBack('console')
}

async function complete() {
  await colleague.synchronise()
  const list = await colleague.open('stationManagementIndex')
  await colleague.rows(list, PLACE).click()
  const opened = await colleague.form()
  await opened.getByRole('button', { name: '检查问题' }).click()
  await colleague.page('constructionProblemIndex')
  await colleague.goBack('#/stationAdd')
  await opened.getByRole('button', { name: '检测数据' }).click()
  const temperature = (await colleague.page('checkDataDescription')).getByRole('textbox', { name: '环境温度' })
  await temperature.fill('19')
  await temperature.fill('')
  await colleague.goBack('#/stationAdd')
  await colleague.goBack('stationManagementIndex')
  // A record that was only looked at, or whose new entries were removed again, doesn't become a draft.
  await expectListed(colleague, '交接中')
  await colleague.rows(list, PLACE).click()
  // Adds the two checks still open, 4 + 2 = 6, and a second verdict on 钢筋与预埋, which
  // expectFinished() counts.
  await colleague.judge({ 钢筋与预埋: { note: '复查合格' }, 板厚与标高: {}, 试块与养护: {} })
  await expect.poll(() => colleague.cellText('施工情况')).toBe('已检查')
  await colleague.measure({ 板厚: '121', 标高偏差: '4', 试块组数: '3', 环境温度: '19' })
  await expect.poll(() => colleague.cellText('检测数据')).toBe('已检查')
  const form = await colleague.form()
  await form.getByRole('switch').click()
  await form.getByRole('button', { name: '完成时间' }).click()
  await form.getByRole('button', { name: '确认' }).click()
  // The record arrives, but its response is lost.
  const mendNetwork = breakNetwork(server, { action: 'Engineering/SupervisorLog/Update', after: true })
  await colleague.tapTitleButton('提交')
  await colleague.answerDialog('立即上传')
  await colleague.phone.waitForToast('网络错误')
  mendNetwork()
  // Sends the same record again although the server already has it. The list below must still show
  // it once.
  await colleague.tapTitleButton('提交')
  await colleague.answerDialog('立即上传')
  await colleague.phone.waitForToast('提交成功')
  await expectListed(colleague, null, '已完成')
}

async function rectify() {
  await expectAtContractor('待整改', true)
  await (await contractor.openTodo(PROBLEM)).getByRole('button', { name: '完成整改' }).click()
  await contractor.say('已补振并修整', true)
  await expectAtContractor('待销项', false)
}

async function closeProblem() {
  const checker = new ProblemUser(supervisor.phone, photo)
  await (await checker.openTodo(PROBLEM)).getByRole('button', { name: '同意销项' }).click()
  await checker.say('复查合格')
  await checker.phone.inFront('needHandle')
  // The synchronisation starts without a question: the supervisor has already agreed to use mobile data.
  await Promise.all([expectAtContractor('已销项', false), supervisor.phone.open('console/synchronization')])
  await checker.phone.inFront('needHandle')
}

async function expectFinished() {
  await supervisor.open('stationManagementIndex')
  const list = await expectListed(supervisor, '已完成', '已完成')
  expect(await supervisor.rows(list, PLACE).getByText('存在问题').count()).toBe(0)
  await supervisor.rows(list, PLACE).click()
  const record = await supervisor.page('stationdetail')
  await expect.poll(() => record.getByText('已检查').count()).toBe(3)
  await record.getByRole('button', { name: '施工情况' }).click()
  const checks = await supervisor.page('constructionDetail')
  const verdicts = checks.locator('section').filter({ hasText: '钢筋与预埋' }).locator('article')
  // One verdict comes from the supervisor and one from the colleague.
  await expect.poll(() => verdicts.count()).toBe(2)
  await checks.getByText('视频', { exact: true }).click()
  const player = (await supervisor.phone.view('videoMonitor')).locator('video')
  // A readyState above 1 means that the player has data for the current position, so the film
  // itself can be loaded, not just its length and size.
  await expect.poll(() => player.evaluate((film: HTMLVideoElement) => film.readyState)).toBeGreaterThan(1)
}

it('a side station that is begun without a network is completed by a colleague, and its problem rectified and closed', async () => {
  await watchOffline()
  await sendAfterKill()
  // The three use different phones and so can run at once. rectify() needs the problem that
  // sendAfterKill() has sent, and closeProblem() needs rectify() to have ended.
  await Promise.all([expectHandedOver(), complete(), rectify()])
  await closeProblem()
  await expectFinished()
})
