/*
 * Takes one declaration of piles through its whole course, with three people on three phones: the
 * contractor drafts, submits, withdraws and submits again, the supervisor refuses, the contractor
 * corrects, and supervisor and owner approve in turn. The number read from the draft's row ties
 * the steps together, as each phone finds the declaration by it. `fillIn` and `submitTwo` always
 * act for the contractor, while `openTask` serves whoever has to decide. Each step needs the state
 * that the one before it left on the server.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { Documents } from './support/documents'
import { makePdf } from './support/pdf'
import { startSite, TestPhone } from './support/site'

const LIST = 'pilingApply'
const FORM = 'pilingApplyAdd'
const DETAIL = 'pilingApplyDetail'

let server: SampleServer
let contractor: Documents
let supervisor: Documents
let owner: Documents

beforeAll(async () => {
  server = await startSite()
  // `Promise.all` keeps the order of the numbers, whichever phone is ready first, so each name
  // below gets its own person.
  const phones = await Promise.all(['13800000003', '13800000002', '13800000001'].map((number) => TestPhone.signedIn(server, number)))
  ;[contractor, supervisor, owner] = phones.map((phone) => new Documents(phone)) as [Documents, Documents, Documents]
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner].map(({ phone }) => phone.close()))
  await server.close()
})

/**
 * A string matches a part of the button's name, so the pile is found whatever else its button
 * says, such as that it still has to be edited.
 */
const pileOf = (form: Frame, number: string) => form.getByRole('button', { name: `桩基编号：${number}` })

/** The values of a pile, by the names of their fields. */
async function fillIn(number: string, values: Record<string, string>, result?: string) {
  await pileOf(await contractor.page(FORM), number).click()
  const pile = await contractor.page('pilingApplyPileAdd')
  for (const [field, value] of Object.entries(values)) await contractor.type(pile, field, value)
  // The result is worked out by the page from the typed values, and has to appear before they are
  // confirmed.
  if (result) await pile.getByText(result, { exact: true }).waitFor()
  await contractor.confirm('确定')
  const form = await contractor.page(FORM)
  // The pile counts as filled in once its button no longer says "待编辑".
  await pileOf(form, number).filter({ hasNotText: '待编辑' }).waitFor()
}

/** A draft offers every pile that isn't declared yet: the others are left for later. */
async function submitTwo(form: Frame) {
  // Of the piles used here, Z085 and Z086 remain. The four have to be deleted before each
  // submission, as a declaration that was taken back offers them again.
  for (const number of ['Z087', 'Z088', 'Z089', 'Z090']) await form.getByRole('button', { name: `删除${number}` }).click()
  await contractor.confirm('提交')
}

/** Somebody finds the declaration among his to-dos. */
async function openTask({ phone }: Documents, number: string): Promise<Frame> {
  // Starts from the footer, so the person must be on a page that shows it.
  await (await phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
  const tasks = await phone.view('needHandle')
  await tasks.getByRole('listitem').filter({ hasText: number }).first().click()
  await phone.inFront(`#/${DETAIL}`)
  return phone.view(`#/${DETAIL}`)
}

it('piles are declared, taken back, sent again, refused, corrected and approved', async () => {
  await contractor.phone.open(LIST)
  const list = await contractor.page(LIST)
  await list.getByRole('button', { name: '新增打桩申报' }).click()
  let form = await contractor.page(FORM)
  await form.getByRole('button', { name: /对应合同/ }).click()
  await (await contractor.page('selectContractList')).getByText(/桩基工程施工合同/).first().click()
  form = await contractor.page(FORM)
  for (const day of ['施工开始日期', '施工结束日期']) await contractor.takeToday(form, day)
  // 6.65 is 0.38 × 17.5, where 0.38 is the area of a circle 0.7 across, rounded to two places.
  // Without that rounding it would be 6.73.
  await fillIn('Z086', { 直径: '0.7', 桩长: '17.5' }, '6.65')
  await form.getByRole('button', { name: '保存草稿' }).click()

  await contractor.page(LIST)
  const draft = list.getByRole('listitem').filter({ hasText: '草稿' }).first()
  // The server gives the number, so it's read from the row. If none is there, the test stops here.
  const [number] = /ZJ-\d{4}-\d{3}/.exec(await draft.innerText())!
  // A locator searches anew at each use, so the same row can be awaited in one state after the
  // other.
  const rowIn = (state: string) => list.getByRole('listitem').filter({ hasText: number }).filter({ hasText: state })
  await draft.click()
  form = await contractor.page(FORM)
  // The reopened draft must have kept the values of its first pile.
  await pileOf(form, 'Z086').filter({ hasNotText: '待编辑' }).waitFor()
  // 12 + 0.8 = 12.8.
  await fillIn('Z085', { 桩长: '12', 送桩深度: '0.8' }, '12.8')
  await contractor.pickPerson(form, FORM, '监理工程师', '陈立群')
  await contractor.pickPerson(form, FORM, '甲方工程师', '周敏')
  const pdf = join(contractor.phone.folder, '打桩施工记录.pdf')
  writeFileSync(pdf, makePdf(1))
  const chooser = contractor.phone.page.waitForEvent('filechooser')
  await form.locator('.attachments').getByRole('button', { name: '添加' }).first().click()
  await (await chooser).setFiles(pdf)
  // The name of the uploader shows that the file has arrived in the list. Submitting earlier could
  // leave it out.
  await form.locator('.attachments').getByText('高建军').waitFor()
  await submitTwo(form)

  await contractor.page(LIST)
  await rowIn('项目现场确认中').click()
  await (await contractor.page(DETAIL)).getByRole('button', { name: '撤回' }).click()
  await (await contractor.phone.view('dialog')).getByText('确定', { exact: true }).click()
  await contractor.page(LIST)
  await rowIn('草稿').click()
  form = await contractor.page(FORM)
  // Taking the declaration back must not lose what was filled in.
  await pileOf(form, 'Z085').filter({ hasNotText: '待编辑' }).waitFor()
  await submitTwo(form)
  await contractor.page(LIST)
  await rowIn('项目现场确认中').waitFor()

  const declared = await openTask(supervisor, number)
  await declared.getByRole('button', { name: '桩基编号：Z086' }).click()
  await (await supervisor.page('pilingApplyPileDetail')).getByText('6.65', { exact: true }).waitFor()
  // The decision is made on the declaration's page, so the page of the pile has to be closed
  // first.
  await supervisor.goBack(DETAIL)
  await supervisor.decide(DETAIL, '审批不通过', '高建军')

  await contractor.openWaiting(number, DETAIL)
  await (await contractor.page(DETAIL)).getByRole('button', { name: '编辑' }).click()
  // A refused declaration is corrected on a page of its own, not on the form for drafts.
  form = await contractor.page('pilingApplyEdit')
  await form.getByRole('button', { name: '删除Z085' }).click()
  await contractor.confirm('提交')
  const corrected = await contractor.page(DETAIL)
  await corrected.getByRole('button', { name: '桩基编号：Z085' }).waitFor({ state: 'detached' })
  // Submitting the correction leads back to the declaration, where this separate decision starts
  // the approval again.
  await contractor.decide(DETAIL, '重新发起')

  // This phone still shows the declaration it refused, and has to return to the to-dos before it
  // can open the next task.
  await supervisor.goBack('needHandle')
  await openTask(supervisor, number)
  await supervisor.decide(DETAIL, '审批通过')
  const last = await openTask(owner, number)
  await last.getByRole('region', { name: '钻孔灌注桩 Φ800' }).getByRole('button', { name: '设置' }).click()
  const count = await owner.phone.view('input')
  await count.locator('input').fill('91')
  await count.getByText('确定', { exact: true }).click()
  // The owner's count has to show in the declaration before he approves it.
  await last.getByText('图纸总桩数：91').waitFor()
  await owner.decide(DETAIL, '审批通过')
  await (await owner.page(DETAIL)).getByText('审批通过', { exact: true }).first().waitFor()
})
