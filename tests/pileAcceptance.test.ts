/*
 * Follows a contractor who records piles on two drawings while the network fails in two ways, and
 * checks that each pile ends up once, at the point where it was begun. The first pile is saved as
 * a draft offline and outlives a restart of the app; the second is submitted over a broken line
 * and then sent again. The counts of the drawings, which start at 6, show where each pile went.
 * `contractor` is replaced after the restart, so the helpers read it anew at each call.
 */
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakLine, countFiles } from './support/brokenLine'
import { Person } from './support/person'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const DRAWING = 'pileFoundation'
const FORM = 'pileFoundationAcceptance'
const DETAIL = 'pileFoundationDetail'

let server: SampleServer
let photo: string
let contractor: Person

/** Taps the drawing, at a place in percent. */
async function tap(page: Frame, left: number, top: number) {
  const layer = page.locator('.marks')
  // Its dots come when it has found its size.
  await layer.getByRole('img').waitFor()
  const { x, y, width, height } = (await layer.boundingBox())!
  // On a layer 300 wide and 400 high at x 0, y 100, the place 30, 92 is tapped at x 92, y 470. The
  // touchscreen belongs to the whole page, and so does the box.
  await contractor.phone.page.touchscreen.tap(x + (width * left) / 100 + 2, y + (height * top) / 100 + 2)
}

async function beginPile(left: number, top: number): Promise<Frame> {
  // The drawing page must be in front, with the wanted drawing chosen, since the pile belongs to
  // the drawing that is tapped.
  const page = await contractor.page(DRAWING)
  await tap(page, left, top)
  await page.getByRole('button', { name: '开始验收' }).click()
  return contractor.page(FORM)
}

async function pick(form: Frame, cell: RegExp, text: string) {
  await form.getByRole('button', { name: cell }).click()
  // The exact text keeps a choice from matching a longer entry that contains it. Waiting for the
  // form afterwards lets the caller go straight on to the next field.
  await (await contractor.phone.view('list')).getByText(text, { exact: true }).click()
  await contractor.page(FORM)
}

async function showDrawing(name: string, counts: string) {
  const page = await contractor.page(DRAWING)
  await page.getByText('点击选择桩基图').click()
  await (await contractor.page('pileFoundationImgList')).getByText(name, { exact: true }).click()
  await contractor.page(DRAWING)
  // Waits for the count of the new drawing, so that a following tap isn't made before its data
  // have come.
  await page.getByText(counts, { exact: true }).waitFor()
  return page
}

beforeAll(async () => {
  server = await startSite()
  const phone = await TestPhone.signedIn(server, '13800000003')
  photo = await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  contractor = new Person(phone, photo)
})

afterAll(async () => {
  await contractor.phone.close()
  await server.close()
})

it('a pile that was begun without a network comes to its own point of its own drawing', async () => {
  let page = await contractor.open(DRAWING)
  await page.getByText('未申报(6)', { exact: true }).waitFor()
  let form = await beginPile(30, 92)
  await pick(form, /桩基类型/, '钻孔灌注桩')
  await pick(form, /桩径/, 'Φ800')
  // Cut only after both choices were made from their lists. Number, photo and draft have to do
  // without a network.
  await contractor.phone.context.setOffline(true)
  await form.getByLabel('桩基编号').fill('东-17')
  await contractor.addPhoto(form.locator('.pic-add'), FORM)
  await form.getByRole('button', { name: '暂存草稿' }).click()
  await contractor.page(DRAWING)
  await page.getByRole('button', { name: '草稿 1' }).waitFor()

  const { folder } = contractor.phone
  await contractor.phone.kill()
  // The same folder is handed to the new phone, which isn't signed in again: both the session and
  // the draft have to come from there.
  contractor = new Person(await TestPhone.start(server.url, { folder }), photo)
  await contractor.phone.inFront('console')
  await contractor.open(DRAWING)
  // The second pile is begun on another drawing than the draft, so mixing them up would show in
  // the counts.
  await showDrawing('2#楼桩位平面图', '未申报(6)')

  form = await beginPile(60, 92)
  await pick(form, /桩基类型/, '水泥搅拌桩')
  await pick(form, /桩径/, 'Φ500')
  await form.getByLabel('桩基编号').fill('误-1')
  await form.getByLabel('桩机编号').fill('ZJ-09')
  await contractor.addPhoto(form.locator('.pic-add'), FORM)
  const mend = breakLine(server, { action: 'PilingAcceptance/Create', after: true })
  await contractor.confirm('提交')
  await contractor.phone.page.getByText('提交失败').waitFor()
  mend()
  // Counts from here on, so the photo sent with the failed attempt isn't included. The 0 below
  // means that the second attempt didn't upload it again.
  const sentAgain = countFiles(contractor.phone)
  await contractor.confirm('提交')
  page = await contractor.page(DRAWING)
  // From 6 to 7, not 8: the two attempts made one pile.
  await page.getByText('未申报(7)', { exact: true }).waitFor()
  expect(sentAgain()).toBe(0)

  // The draft is opened while the other drawing is shown, yet it must go to the one it was begun
  // on.
  await page.getByRole('button', { name: '草稿 1' }).click()
  const drafts = await contractor.page('draftList')
  await drafts.getByText('东-17').click()
  form = await contractor.page(FORM)
  await form.getByRole('button', { name: '第1张', exact: true }).waitFor()
  await form.getByLabel('桩机编号').fill('ZJ-02')
  await contractor.confirm('提交')
  await contractor.page('draftList')
  await drafts.getByText('东-17').waitFor({ state: 'detached' })
  await contractor.goBack(DRAWING)
  await page.getByRole('button', { name: '草稿', exact: true }).waitFor()
  // This drawing stays at 7, and the other one rises from 6 to 7 below. Had the draft followed the
  // drawing on show, this would be 8.
  expect(await page.getByText('未申报(7)', { exact: true }).count()).toBe(1)
  await showDrawing('1#楼桩位平面图', '未申报(7)')
  await tap(page, 30, 92)
  await (await contractor.page(DETAIL)).getByText('东-17').waitFor()
  await contractor.goBack(DRAWING)

  await showDrawing('2#楼桩位平面图', '未申报(7)')
  await tap(page, 60, 92)
  const wrong = await contractor.page(DETAIL)
  await wrong.getByText('误-1').waitFor()
  // Deleting the second pile brings its drawing back to the 6 it began with.
  await wrong.getByRole('button', { name: '删除' }).click()
  await contractor.answer('确定')
  await contractor.page(DRAWING)
  await page.getByText('未申报(6)', { exact: true }).waitFor()
})
