/*
 * Covers the points on a drawing at which progress is reported, and the reports made at them, with
 * the phones of an owner and a contractor on one server. The three tests share these phones and
 * must run in order. The first sets point 7, the second saves a report for it as a draft, and the
 * third deletes the point, gives the draft another one and sends it. Twice the network is broken
 * around a request, and a repeated submission must still leave a single point or report.
 */
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakNetwork, countUploadedFiles } from './support/brokenLine'
import { PhoneUser } from './support/person'
import { writePhoto } from './support/photo'
import { pinch, waitForStillBox } from './support/plans'
import { startSite, TestPhone } from './support/site'

/** The question mark keeps longer routes, such as those of the pages below, from matching. */
const LIST = 'imageProgress?'
const EDITOR = 'imageProgressSettingPoint'
const FORM = 'imageProgressReport'
const TEXT = '3#楼主体结构已完成13层，共16层；'

let server: SampleServer
let photo: string
let owner: PhoneUser
let contractor: PhoneUser

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(['13800000001', '13800000003'].map((number) => TestPhone.signedIn(server, number)))
  photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  ;[owner, contractor] = phones.map((phone) => new PhoneUser(phone, photo)) as [PhoneUser, PhoneUser]
})

afterAll(async () => {
  await Promise.all([owner, contractor].map(({ phone }) => phone.close()))
  await server.close()
})

const hears = ({ phone }: PhoneUser, text: string) => phone.waitForToast(text)
const tabs = async (page: Frame) => (await page.getByRole('tab').allInnerTexts()).map((text) => text.trim())
/**
 * The exact name keeps a count of 1 from matching 10.
 */
const badge = async (person: PhoneUser, count: number) =>
  (await person.phone.view('console')).getByRole('button', { name: `草稿 ${count}`, exact: true }).waitFor()

/** The middle of a point, in percent of the drawing's size. */
const placeOf = (page: Frame, number: string) =>
  page.locator('.marks').evaluate((layer, text) => {
    // Both boxes are measured on the screen, so the zoom cancels out. With a layer at x 100 that
    // is 200 wide and a point at x 190 that is 20 wide, the share is (190 + 10 - 100) / 200, which
    // gives 50.
    const area = layer.getBoundingClientRect()
    const point = [...layer.querySelectorAll('.point')]
      .find(({ textContent }) => textContent === text)!
      .getBoundingClientRect()
    return [(point.x + point.width / 2 - area.x) / area.width, (point.y + point.height / 2 - area.y) / area.height].map(
      (share) => Math.round(share * 100),
    )
  }, number)

/**
 * Doesn't wait for an outcome, because the number may be refused; the caller waits for the message
 * or for the editor. Without buildings, the choice in the dialog stays as it is.
 */
async function addPoint({ phone }: PhoneUser, number: string, ...buildings: string[]) {
  const dialog = await phone.view('inputModal')
  await dialog.getByRole('spinbutton').fill(number)
  for (const name of buildings) await dialog.getByRole('button', { name }).click()
  await dialog.getByRole('button', { name: '确定' }).click()
}

it('a point that is set on a zoomed drawing is stored once at its place, even if the first response is lost', async () => {
  const list = await owner.open(LIST)
  await list.getByRole('tab', { name: '10' }).waitFor()
  await expect.poll(() => tabs(list)).toEqual(['全', '1', '2', '3', '10'])
  await list.getByRole('button', { name: '设置上报点' }).click()
  const editor = await owner.page(EDITOR)
  await editor.locator('.point').first().waitFor()
  // Measures only once the drawing rests, as the fingers and the later tap are placed by this box.
  const { x, y, width, height } = await waitForStillBox(editor)
  const middle = { x: x + width / 2, y: y + height / 2 }
  // The fingers start 40 pixels apart and end 100 apart, which is a zoom of 2.5; the check below
  // asks for more than 2.
  await pinch(
    owner.phone,
    [middle, { ...middle, x: middle.x + 40 }],
    [
      { ...middle, x: middle.x - 30 },
      { ...middle, x: middle.x + 70 },
    ],
  )
  const zoomed = await waitForStillBox(editor)
  expect(zoomed.width).toBeGreaterThan(width * 2)
  // Taps at half the width and 85 percent of the height of the zoomed drawing, so the point must
  // later be found at 50 and 85.
  await owner.phone.page.touchscreen.tap(zoomed.x + zoomed.width * 0.5, zoomed.y + zoomed.height * 0.85)
  const screen = owner.phone.page.viewportSize()!
  // Halves the height, as an open keyboard does.
  await owner.phone.page.setViewportSize({ ...screen, height: screen.height / 2 })
  // The leading zero doesn't make a new number: 03 counts as the existing 3 and is refused.
  await addPoint(owner, '03', '3#楼')
  await hears(owner, '上报点已存在')
  // Names no building, since the one chosen in the refused attempt is still selected. The next
  // test finds it in the form.
  await addPoint(owner, '7')
  await owner.phone.page.setViewportSize(screen)
  await owner.page(EDITOR)
  // Neither the dialog nor the change of the screen's height may move the drawing or its zoom.
  expect(await waitForStillBox(editor)).toEqual(zoomed)
  await expect.poll(() => placeOf(editor, '7')).toEqual([50, 85])

  // The server handles the request and only its response is lost. The phone reports an error
  // although the point exists, and the second submission must not add another.
  const mend = breakNetwork(server, { action: 'ReportPoint/Create2', after: true })
  await owner.tapTitleButton('提交')
  await hears(owner, '网络错误')
  mend()
  await owner.page(EDITOR)
  await owner.tapTitleButton('提交')
  await owner.page(LIST)
  await list.getByRole('tab', { name: '7' }).waitFor()
  // The tabs are in the order of numbers, with 7 before 10; sorted as text, 10 would come before
  // 2.
  await expect.poll(() => tabs(list)).toEqual(['全', '1', '2', '3', '7', '10'])
})

it('a progress report that is sent without a network becomes a draft, which survives a killed browser', async () => {
  const list = await contractor.open(LIST)
  await list.getByRole('button', { name: '上报形象进度' }).click()
  const form = await contractor.page(FORM)
  for (let count = 0; count < 2; count++) await contractor.addPhoto(form.locator('.pic-add'), FORM)
  await form.getByRole('button', { name: '上报点' }).click()
  const plan = await contractor.page(EDITOR)
  // Marks are named by their position, not by the number of their point: the fourth of 1, 2, 3, 7
  // and 10 is point 7.
  await plan.getByRole('button', { name: '标记4' }).click()
  await contractor.page(FORM)
  await form.getByText('3#楼', { exact: true }).waitFor()
  await form.getByRole('button', { name: '进度延误' }).click()
  // Sent without a description at first: the form has to refuse this and stay open.
  await contractor.tapTitleButton('提交')
  await hears(contractor, '请输入进度描述')
  await form.getByText('填报提示').click()
  await form.getByRole('textbox').fill(TEXT)
  await contractor.phone.context.setOffline(true)
  await contractor.tapTitleButton('提交')
  await hears(contractor, '当前无可用网络，已保存为草稿')
  await contractor.page(LIST)

  const { folder } = contractor.phone
  await contractor.phone.kill()
  // The folder carries the draft over to the new browser, whose context is online again.
  contractor = new PhoneUser(await TestPhone.start(server.url, { folder }), photo)
  await contractor.phone.inFront('console')
  await badge(contractor, 1)
  // Leaves the phone in another project. The next test sends the draft from there, and the report
  // must still reach the project in which it was written.
  const chooser = await contractor.openProjects('滨江澜庭')
  await chooser.getByRole('button', { name: '华东区域' }).click()
  // Waits until the region has unfolded: the phone ignores a quick second tap on the same spot.
  await contractor.phone.inFront('selectProject')
  await chooser.getByRole('button', { name: '云栖华府' }).click()
  await contractor.phone.inFront('#/index')
})

it('a draft whose point was deleted is sent with another point, and arrives once in its own project, with its photos', async () => {
  const list = await owner.page(LIST)
  await list.getByRole('tab', { name: '7' }).click()
  await list.getByRole('button', { name: '设置上报点' }).click()
  const editor = await owner.page(EDITOR)
  // This is point 7, the one the contractor's draft refers to.
  await editor.getByRole('button', { name: '标记4' }).click()
  await owner.answerDialog('删除')
  await hears(owner, '删除成功')
  await owner.page(EDITOR)
  await owner.goBack(`#/${LIST}`)
  // The next point takes the place of the deleted one and is selected.
  await list.getByRole('tab', { name: '10', selected: true }).waitFor()
  await list.getByRole('tab', { name: '全' }).click()

  const drafts = await contractor.open('draftList')
  await contractor.rows(drafts, TEXT).click()
  const form = await contractor.page(FORM)
  // Counting starts before the first attempt and goes on through all three, so the total shows
  // whether a photo was sent again.
  const files = countUploadedFiles(contractor.phone)
  await contractor.tapTitleButton('提交')
  // The draft isn't lost by the refusal; the form stays open for another point to be chosen.
  await hears(contractor, '该上报点已被删除，请重新选择')
  await contractor.page(FORM)
  await form.getByRole('button', { name: '上报点' }).click()
  const plan = await contractor.page(EDITOR)
  await plan.getByRole('button', { name: '标记3' }).click()
  await contractor.page(FORM)
  // Here too the report is stored although the phone is told of a failure, so the next attempt
  // repeats a report the server already has.
  const mend = breakNetwork(server, { action: 'ReportPointSchedule/Create', after: true })
  await contractor.tapTitleButton('提交')
  await hears(contractor, '提交失败')
  mend()
  await contractor.page(FORM)
  await contractor.tapTitleButton('提交')
  await contractor.page('draftList')
  await contractor.rows(drafts, TEXT).waitFor({ state: 'detached' })
  // The draft has two photos, and three attempts have uploaded just these two.
  expect(files()).toBe(2)
  await contractor.goBack('console')
  await badge(contractor, 0)

  await list.getByRole('tab', { name: '3', exact: true }).click()
  const first = list.getByRole('listitem').first()
  await first.filter({ hasText: TEXT }).filter({ hasText: '进度延误' }).waitFor()
  // One row with two pictures: the repeated submission added neither a second report nor further
  // photos.
  expect([await owner.rows(list, TEXT).count(), await first.getByRole('button', { name: /^第\d张$/ }).count()]).toEqual(
    [1, 2],
  )
  await list.getByRole('button', { name: '查看上报点位置' }).click()
  await list.locator('.point').waitFor()
  // Going back closes the drawing and stays on the list, so the points have to disappear while the
  // address remains.
  await owner.goBack(`#/${LIST}`)
  await list.locator('.point').waitFor({ state: 'detached' })
})
