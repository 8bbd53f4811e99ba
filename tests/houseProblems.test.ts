/*
 * Takes six problems of one home from customer service at a desk to the phones of a rectifier and
 * an owner, and checks that the lists of both follow each change of state. The desk page shares
 * the browser context of the owner's phone, while refusals, approvals and a colleague's answer are
 * sent as direct requests. The single test is one long story: each part starts from the pages and
 * states that the part before has left. Halfway the rectifier's phone is killed and started again
 * on the same folder, which has to keep the answers written without a network.
 */
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { PhoneUser } from './support/person'
import { writePhoto } from './support/photo'
import { type RequestSender, signInWithoutPhone } from './support/requests'
import { SITE_ADDRESS, startSite, TestPhone } from './support/site'

const RECORD = 'customerProblemsDetail'
const TEXTS = ['水管漏水', '瓷砖松动', '门锁卡滞', '窗框变形', '墙角发霉', '吊顶下沉']
/**
 * The first three problems each go their own way; the remaining three are answered together as a
 * batch.
 */
const [LEAK, TILE, LOCK, ...OTHERS] = TEXTS as [string, string, string, ...string[]]

let server: SampleServer
let rectifier: PhoneUser
let owner: PhoneUser
let desk: Page
let photo: string

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(['13800000003', '13800000001'].map((number) => TestPhone.signedIn(server, number)))
  // The photo lies in the folder of the rectifier's phone and is used again after that phone is
  // killed, so the folder has to outlive the browser.
  photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  ;[rectifier, owner] = phones.map((phone) => new PhoneUser(phone, photo)) as [PhoneUser, PhoneUser]
  desk = await owner.phone.context.newPage()
  await desk.goto(`${SITE_ADDRESS}/Morv.Html.Website/customerService`)
})

afterAll(async () => {
  await Promise.all([rectifier.phone.close(), owner.phone.close()])
  await server.close()
})

/**
 * Takes the first problem whose description is exactly the text, so the texts must differ from
 * each other. Without a match, reading the ID throws.
 */
async function idOf(ask: RequestSender, text: string) {
  const {
    PostContent: { Items },
  } = await ask<{ Items: { HomeCheckProblemID: string; ProblemDescription: string }[] }>(
    'HomeCheckProblem/GetAuthHomeCheckProblemPageList',
    {},
  )
  return Items.find((problem) => problem.ProblemDescription === text)!.HomeCheckProblemID
}

/** Accepts or refuses the rectification of a problem, as customer service does. */
async function judge(verdict: 'Agree' | 'Refuse', text: string) {
  // Signs in for each call, apart from the phones, so a verdict doesn't touch the session of the
  // owner's phone.
  const ask = await signInWithoutPhone(server.url, '13800000001')
  expect((await ask(`CustomerService/${verdict}`, { ids: [await idOf(ask, text)] })).State).toBe(1)
}

/** Reports a problem as rectified in the name of the rectifier's colleague. */
async function answerAsColleague(text: string) {
  const ask = await signInWithoutPhone(server.url, '13900000029')
  const HomeProblemTrackingModel = { CheckProblemID: await idOf(ask, text), Content: '同事已修好' }
  expect((await ask('HomeCheckProblem/PendingRetest', { HomeProblemTrackingModel })).State).toBe(1)
}

/**
 * Expects the list to be in front already; callers open it or go back to it first.
 */
async function openFrom(person: PhoneUser, route: string, text: string) {
  const list = await person.page(route)
  await person.rows(list, text).click()
  return person.page(RECORD)
}

/** Opens the form for an action of the problem in front and fills it in, but doesn't send it. */
async function write(action: string, text: string, withPhoto = false) {
  // With a photo the function ends with the photo being added, and skips the blur and the pause
  // below. Sending is left to the caller, so that something can happen between filling in and
  // sending.
  await rectifier.tapAction(RECORD, action)
  const form = await rectifier.page('customerProblemsCommunicate')
  await form.getByRole('textbox').fill(text)
  if (withPhoto) return rectifier.addPhoto(form.locator('.pic-add'), 'customerProblemsCommunicate')
  // Ends the typing first: the next tap would only do that.
  await form.getByRole('textbox').blur()
  await rectifier.phone.page.waitForTimeout(600)
}

const count = (person: PhoneUser, list: Awaited<ReturnType<PhoneUser['page']>>, text: string) =>
  person.rows(list, text).count()

it('problems of a home are rectified without a network, refused, rectified again and closed, and all lists show their state', async () => {
  await desk.locator('#room').selectOption({ label: '2#楼 301' })
  // One line makes one problem, hence the message below that speaks of six.
  await desk.locator('#texts').fill(TEXTS.join('\n'))
  await desk.getByRole('button', { name: '移交' }).click()
  await desk.getByText('已移交6个问题').waitFor()
  await desk.locator('#person').selectOption({ label: '砺石建设工程有限公司 高建军' })
  for (const text of TEXTS) await desk.getByRole('checkbox', { name: text }).check()
  await desk.getByRole('button', { name: '指派' }).click()
  // The problems must be assigned before the rectifier's to-dos are opened, since the phone is to
  // find them there.
  await desk.getByText('指派：6个问题').waitFor()

  const todos = await rectifier.openTodos()
  await rectifier.rows(todos, LEAK).waitFor()
  await rectifier.synchronise('needHandle')
  await rectifier.phone.open('customerProblems')
  let list = await rectifier.page('customerProblems')
  await rectifier.rows(list, TILE).waitFor()
  // Photos are fetched while there is still a network; the next part opens a record and its
  // picture without one.
  await rectifier.tapTitleButton('下载照片')
  await (await rectifier.phone.view('list')).getByText('按楼栋下载').click()
  const download = await rectifier.page('customerProblemsDownloadImages')
  await download.getByRole('checkbox', { name: '2#楼' }).click()
  await download.getByRole('button', { name: '下载问题照片' }).click()
  await rectifier.phone.waitForToast('图片下载完成')

  await rectifier.phone.context.setOffline(true)
  let record = await openFrom(rectifier, 'customerProblems', LEAK)
  const picture = record.getByRole('button', { name: '第1张' }).first().locator('img')
  // The natural width stays 0 until an image has loaded, and also if it is broken, so a larger
  // value shows that the picture came from the phone itself.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  await record.getByRole('button', { name: '位置标记' }).click()
  await (await rectifier.page('markerPage')).locator('.marks').waitFor()
  await rectifier.goBack(RECORD)
  await write('整改回复', '已更换水管', true)
  await rectifier.tapTitleButton('提交')
  // Both labels have to appear: the answer still waits for its upload, yet the record already
  // shows the state that follows it.
  await record.getByText('待上传').waitFor()
  await record.getByText('待销项').waitFor()
  await rectifier.goBack('#/customerProblems')
  record = await openFrom(rectifier, 'customerProblems', TILE)
  await write('退回问题', '不属于我单位')
  await rectifier.tapTitleButton('提交')
  await record.getByText('待上传').waitFor()
  await rectifier.goBack('#/customerProblems')
  // The two answered problems leave the list at once, though nothing has been sent; the untouched
  // third one stays, which gives 0, 0 and 1.
  await expect
    .poll(() => Promise.all([LEAK, TILE, LOCK].map((text) => count(rectifier, list, text))))
    .toEqual([0, 0, 1])

  await rectifier.phone.kill()
  // The same folder brings back what the killed phone had stored. Being offline was a setting of
  // the old browser context, so the new one has a network. The variable is replaced so that the
  // cleanup closes the phone that is running.
  rectifier = new PhoneUser(await TestPhone.start(server.url, { folder: rectifier.phone.folder }), photo)
  await rectifier.phone.inFront('console')
  await (await rectifier.phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
  // Sends the waiting answers; the owner can't see them before this.
  await rectifier.synchronise('needHandle')
  await owner.phone.open('customerProblemsOnLine')
  record = await openFrom(owner, 'customerProblemsOnLine', LEAK)
  await record.getByText('已更换水管').waitFor()
  // An answer that was uploaded twice would show its text twice.
  await expect.poll(() => record.getByText('已更换水管').count()).toBe(1)
  // Leaves out the drawing that a step without a photo shows.
  await expect
    .poll(() => record.getByRole('button', { name: '第1张' }).locator('img:not([src^="data:"])').count())
    .toBe(2)
  await owner.goBack('#/customerProblemsOnLine')

  await judge('Refuse', LEAK)
  await rectifier.rows(await rectifier.openTodos(), LEAK).click()
  record = await rectifier.page(RECORD)
  await write('整改回复', '已重新安装', true)
  await rectifier.tapTitleButton('提交')
  await record.getByText('已重新安装').waitFor()
  await rectifier.goBack('needHandle')
  // The frame of the list may still show the old row for a moment after going back, so the test
  // waits for it to go.
  await rectifier.rows(await rectifier.phone.view('needHandle'), LEAK).waitFor({ state: 'detached' })
  await judge('Agree', LEAK)

  await rectifier.phone.open('customerProblems')
  list = await rectifier.page('customerProblems')
  record = await openFrom(rectifier, 'customerProblems', LOCK)
  await write('整改回复', '已换锁芯', true)
  // The colleague answers after the form is filled in and before it is sent. So the phone sends an
  // answer to a problem that is no longer open, and has to say so.
  await answerAsColleague(LOCK)
  await rectifier.tapTitleButton('提交')
  // The phone forgot the consent to mobile data when its browser was killed, and asks again.
  await rectifier.answerDialog('立即上传')
  await expect
    .poll(async () => (await rectifier.phone.view('dialog')).locator('body').innerText())
    .toContain('已被其他人处理')
  await rectifier.answerDialog('确定')
  await rectifier.page(RECORD)
  await rectifier.goBack('#/customerProblems')
  // The refused answer must not keep the problem in the list: it has been dealt with, only by
  // another person.
  await rectifier.rows(list, LOCK).waitFor({ state: 'detached' })

  await list.getByRole('button', { name: '批量选择' }).click()
  for (const text of OTHERS) await rectifier.rows(list, text).getByRole('checkbox').click()
  await list.getByRole('button', { name: '提交', exact: true }).click()
  const input = await rectifier.phone.view('input')
  await input.getByRole('textbox').fill('已统一修补')
  await input.getByText('确定').click()
  for (const text of OTHERS) await rectifier.rows(list, text).waitFor({ state: 'detached' })
  // The owner's phone was left on this list earlier, so it needn't be opened again.
  const online = await owner.page('customerProblemsOnLine')
  await online.getByRole('tab', { name: '待销项' }).click()
  // The lock is among them through the colleague's answer, the other three through the batch.
  for (const text of [LOCK, ...OTHERS]) await owner.rows(online, text).waitFor()
  // Two of 18 problems are closed now.
  await online.getByText('·整改完成率：11.11%').waitFor()
  await rectifier.goBack('needHandle')
  const tasks = await rectifier.openTodos()
  // All six counts are read anew at each try, and the list is done when they are six zeros at the
  // same time.
  await expect.poll(() => Promise.all(TEXTS.map((text) => count(rectifier, tasks, text)))).toEqual(TEXTS.map(() => 0))
})
