import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { breakNetwork, countUploadedFiles } from './support/brokenLine'
import { makePdf } from './support/pdf'
import { writePhoto } from './support/photo'
import {
  DECLARATION_ROUTE,
  PILE_DRAWING_ROUTE,
  DECLARATION_LIST_ROUTE,
  PILE_FORM_ROUTE,
  PileUser,
  type DrawingPoint,
} from './support/pileSite'
import { startSite, TestPhone } from './support/site'

const FORM = 'pilingApplyAdd'
const PLACE: DrawingPoint = [30, 92]
/** Number of a draft that the contractor has from the sample data. */
const OTHER_DRAFT = 'ZJ-2026-026'

let server: SampleServer
let photo: string
let contractor: PileUser
let supervisor: PileUser
let owner: PileUser
/** Number of the declaration, once its draft is saved. */
let number = '还没有'

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    ['13800000003', '13800000002', '13800000001'].map((each) => TestPhone.signedIn(server, each)),
  )
  ;[contractor, supervisor, owner] = phones.map((phone) => new PileUser(phone)) as [PileUser, PileUser, PileUser]
  photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  await Promise.all([contractor, supervisor, owner].map((person) => person.openDrawing()))
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner].map(({ phone }) => phone.close()))
  await server.close()
})

/** Expects all three users to see the same piles, and each of them his own texts about the declaration. */
async function expectSeen(piles: string, ...declarations: string[]) {
  const people = [contractor, supervisor, owner]
  await Promise.all(people.map((person) => person.refresh()))
  await expect
    .poll(() => Promise.all(people.map((person) => person.readOpenPages(number, PLACE))))
    .toEqual(people.map((_, index) => ({ piles, declaration: declarations[index] ?? '' })))
}

const pileOf = (form: Frame, name: string) => form.getByRole('button', { name: `桩基编号：${name}` })

/** Fills in a pile of the declaration by field names, and expects the calculated results. */
async function fillIn(form: Frame, name: string, values: Record<string, string>, results: string[]) {
  await pileOf(form, name).click()
  const pile = await contractor.page('pilingApplyPileAdd')
  for (const [field, value] of Object.entries(values)) await contractor.type(pile, field, value)
  for (const result of results) await pile.getByText(result, { exact: true }).waitFor()
  await contractor.tapTitleButton('确定')
  await contractor.page(FORM)
  await pileOf(form, name).filter({ hasNotText: '待编辑' }).waitFor()
}

/** Submits the declaration with two piles. The form lists all undeclared ones, so that the others are removed first. */
async function submitTwo(form: Frame) {
  await pileOf(form, 'Z085').filter({ hasNotText: '待编辑' }).waitFor()
  for (const name of ['Z086', 'Z087', 'Z088', 'Z089', 'Z090'])
    await form.getByRole('button', { name: `删除${name}` }).click()
  await contractor.tapTitleButton('提交')
  await contractor.page(DECLARATION_LIST_ROUTE)
}

/**
 * Accepts a pile from a draft that was begun without a network, and adds and deletes a wrong one on another drawing.
 */
async function acceptPiles() {
  const form = await contractor.beginPile(PLACE, '钻孔灌注桩', 'Φ800', '东-17')
  await contractor.phone.context.setOffline(true)
  await contractor.addPhoto(form.locator('.pic-add'), PILE_FORM_ROUTE, photo)
  await form.getByRole('button', { name: '暂存草稿' }).click()
  await (await contractor.page(PILE_DRAWING_ROUTE)).getByRole('button', { name: '草稿 1' }).waitFor()
  await (await contractor.phone.view('#/index')).getByRole('button', { name: '草稿 1' }).waitFor()

  const { folder } = contractor.phone
  await contractor.phone.kill()
  contractor = new PileUser(await TestPhone.start(server.url, { folder }))
  await contractor.phone.inFront('console')
  await contractor.openDrawing()
  await expectSeen('6 24 无')

  const page = await contractor.showDrawing('二期2#楼桩位平面图', '未申报(6)')
  const wrong = await contractor.beginPile([60, 92], '水泥搅拌桩', 'Φ500', '误-1')
  await wrong.getByLabel('桩机编号').fill('ZJ-09')
  await contractor.addPhoto(wrong.locator('.pic-add'), PILE_FORM_ROUTE, photo)
  const mend = breakNetwork(server, { action: 'PilingAcceptance/Create', after: true })
  await contractor.tapTitleButton('提交')
  await contractor.phone.waitForToast('提交失败')
  mend()
  const sentAgain = countUploadedFiles(contractor.phone)
  await contractor.tapTitleButton('提交')
  await contractor.page(PILE_DRAWING_ROUTE)
  await page.getByText('未申报(7)', { exact: true }).waitFor()
  expect(sentAgain()).toBe(0)

  await page.getByRole('button', { name: '草稿 1' }).click()
  const drafts = await contractor.page('draftList')
  await drafts.getByText('东-17').click()
  const draft = await contractor.page(PILE_FORM_ROUTE)
  await draft.getByRole('button', { name: '第1张', exact: true }).waitFor()
  await draft.getByLabel('桩机编号').fill('ZJ-02')
  await contractor.tapTitleButton('提交')
  await contractor.page('draftList')
  await drafts.getByText('东-17').waitFor({ state: 'detached' })
  await contractor.goBack(PILE_DRAWING_ROUTE)
  for (const badge of [page, await contractor.phone.view('#/index')]) {
    await badge.getByRole('button', { name: /^草稿( 0)?$/ }).waitFor()
  }

  await contractor.tap([60, 92])
  const detail = await contractor.page('pileFoundationDetail')
  await detail.getByText('误-1').waitFor()
  await detail.getByRole('button', { name: '删除' }).click()
  await (await contractor.phone.view('dialog')).getByRole('button', { name: '确定', exact: true }).click()
  await contractor.page(PILE_DRAWING_ROUTE)
  await page.getByText('未申报(6)', { exact: true }).waitFor()
  await contractor.showDrawing('二期1#楼桩位平面图', '未申报(7)')
  await expectSeen('7 24 红')
}

/** Saves a declaration as a draft, submits it, withdraws it, and submits it again. */
async function declarePiles() {
  const [list] = await Promise.all([
    contractor.open(DECLARATION_LIST_ROUTE),
    supervisor.open(DECLARATION_LIST_ROUTE),
    owner.open(DECLARATION_LIST_ROUTE),
  ])
  await list.getByRole('button', { name: '新增打桩申报' }).click()
  let form = await contractor.page(FORM)
  await form.getByRole('button', { name: /对应合同/ }).click()
  await (
    await contractor.page('selectContractList')
  )
    .getByText(/桩基工程施工合同/)
    .first()
    .click()
  form = await contractor.page(FORM)
  for (const day of ['施工开始日期', '施工结束日期']) await contractor.takeToday(form, day)
  await fillIn(form, '东-17', { 直径: '0.7', 桩长: '17.5' }, ['6.65', '0.38'])
  await form.getByRole('button', { name: '保存草稿' }).click()
  await contractor.page(DECLARATION_LIST_ROUTE)
  const draft = contractor.rows(list, '草稿').filter({ hasNotText: OTHER_DRAFT })
  ;[number] = /ZJ-\d{4}-\d{3}/.exec(await draft.innerText())! as unknown as [string]
  await expectSeen('7 24 红', '草稿')

  await draft.click()
  await pileOf(await contractor.page(FORM), 'Z085').waitFor()
  // Nothing has changed, so that going back asks nothing.
  await contractor.goBack(DECLARATION_LIST_ROUTE)
  await draft.click()
  form = await contractor.page(FORM)
  await fillIn(form, 'Z085', { 桩长: '12', 送桩深度: '0.8' }, ['12.8'])
  await contractor.goBack('dialog')
  await contractor.answerDialog('继续编辑')
  await contractor.page(FORM)
  // Gathers the piles again, which keeps the values of the first two.
  await contractor.takeToday(form, '施工结束日期')
  await contractor.pickPerson(form, FORM, '监理工程师', '陈立群')
  await contractor.pickPerson(form, FORM, '甲方工程师', '周敏')
  const pdf = join(contractor.phone.folder, '打桩施工记录.pdf')
  writeFileSync(pdf, makePdf(1))
  const chooser = contractor.phone.page.waitForEvent('filechooser')
  await form.locator('.attachments').getByRole('button', { name: '添加' }).first().click()
  await (await chooser).setFiles(pdf)
  await form.locator('.attachments').getByText('高建军').waitFor()
  await submitTwo(form)
  await expectSeen('5 26 绿', '项目现场确认中', '项目现场确认中 待办 待审批', '项目现场确认中')

  await contractor.rows(list, number).click()
  await (await contractor.page(DECLARATION_ROUTE)).getByRole('button', { name: '撤回' }).click()
  await (await contractor.phone.view('dialog')).getByText('确定', { exact: true }).click()
  await contractor.page(DECLARATION_LIST_ROUTE)
  await expectSeen('7 24 红', '草稿', '待审批')
  await contractor.rows(list, number).click()
  await submitTwo(await contractor.page(FORM))
  await contractor.rows(list, number).click()
}

async function decideOnPiles() {
  await Promise.all([supervisor, owner].map((person) => person.refresh()))
  const [own, declared] = await Promise.all([
    contractor.page(DECLARATION_ROUTE),
    supervisor.openTask(number),
    owner.rows(await owner.page(DECLARATION_LIST_ROUTE), number).click(),
  ])
  await expectSeen(
    '5 26 绿',
    '项目现场确认中 [撤回]',
    '项目现场确认中 待办 待审批 [审批通过] [审批不通过]',
    '项目现场确认中',
  )

  await pileOf(declared, '东-17').click()
  await (await supervisor.page('pilingApplyPileDetail')).getByText('6.65', { exact: true }).waitFor()
  await supervisor.goBack(DECLARATION_ROUTE)
  await supervisor.decide(DECLARATION_ROUTE, '审批不通过', '高建军')
  await expectSeen('5 26 绿', '审批不通过 待办 单据被驳回 [重新发起] [编辑]', '审批不通过 待审批', '审批不通过')

  await own.getByRole('button', { name: '编辑' }).click()
  await (await contractor.page('pilingApplyEdit')).getByRole('button', { name: '删除Z085' }).click()
  await contractor.tapTitleButton('提交')
  await contractor.phone.waitForToast('内容已保存，请打开单据重新发起')
  await contractor.page(DECLARATION_ROUTE)
  await pileOf(own, 'Z085').waitFor({ state: 'detached' })
  await contractor.decide(DECLARATION_ROUTE, '重新发起')
  await expectSeen(
    '6 25 绿',
    '项目现场确认中 单据被驳回',
    '项目现场确认中 待办 待审批 [审批通过] [审批不通过]',
    '项目现场确认中',
  )
  await supervisor.decide(DECLARATION_ROUTE, '审批通过')
  await expectSeen(
    '6 25 绿',
    '项目现场确认中 单据被驳回',
    '项目现场确认中 待审批',
    '项目现场确认中 待办 有单据待您审批 [审批通过] [审批不通过]',
  )

  const last = await owner.page(DECLARATION_ROUTE)
  await last.getByRole('region', { name: '钻孔灌注桩 Φ800' }).getByRole('button', { name: '设置' }).click()
  const count = await owner.phone.view('input')
  await count.locator('input').fill('91')
  await count.getByText('确定', { exact: true }).click()
  await last.getByText('图纸总桩数：91').waitFor()
  await owner.decide(DECLARATION_ROUTE, '审批通过')
  await expectSeen('6 25 绿', '审批通过 审批已通过', '审批通过 待审批', '审批通过 有单据待您审批')
}

it('a pile is accepted, declared and approved, and all three users see its state after each step', async () => {
  await acceptPiles()
  await declarePiles()
  await decideOnPiles()
})
