import type { TestPhone } from './site'

async function page(phone: TestPhone, route: string) {
  await phone.inFront(`#/${route}`)
  return phone.view(`#/${route}`)
}

/** The form has asked for a class of material. */
async function chooseClass(phone: TestPhone, ...path: string[]) {
  const tree = await page(phone, 'materialClassification')
  for (const text of path) await tree.getByText(text, { exact: true }).click()
}

/** From the register of sealed samples, which is in front again afterwards. */
export async function registerSample(phone: TestPhone, photo: string, path: string[], fields: Record<string, string>) {
  const list = await page(phone, 'materialAcceptanceSampleList')
  await list.getByRole('button', { name: '新增材料封样' }).click()
  const form = await page(phone, 'materialAcceptanceSampleAdd')
  await form.getByRole('button', { name: '添加', exact: true }).click()
  const camera = phone.page.waitForEvent('filechooser')
  await (await phone.view('meunList')).getByText('拍摄').click()
  await (await camera).setFiles(photo)
  await form.getByRole('button', { name: '第1张', exact: true }).waitFor()
  await page(phone, 'materialAcceptanceSampleAdd')
  await form.getByRole('button', { name: '材料类型' }).click()
  await chooseClass(phone, ...path)
  await page(phone, 'materialAcceptanceSampleAdd')
  for (const [label, text] of Object.entries(fields)) await form.getByLabel(label, { exact: true }).fill(text)
  await form.getByRole('button', { name: '保存' }).click()
  return page(phone, 'materialAcceptanceSampleList')
}

/** Fills the open editor of a line, and hands the line back. */
async function fillLine(phone: TestPhone, fields: Record<string, string>) {
  const editor = await page(phone, 'addMaterialAcceptanceItem')
  for (const [label, text] of Object.entries(fields)) await editor.getByLabel(label, { exact: true }).fill(text)
  await editor.getByRole('button', { name: '保存' }).click()
  return page(phone, 'materialAcceptanceAdd')
}

interface Delivery {
  path: string[]
  /** By the cell that names them. */
  people: Record<string, string>
  typed: Record<string, string>
  /** What is added to the line that the newest sample of the class gives. */
  sealed: Record<string, string>
}

/** From the list of deliveries. The filled form stays in front. */
export async function announceDelivery(phone: TestPhone, { path, people, typed, sealed }: Delivery) {
  await (await page(phone, 'materialAcceptanceList')).getByRole('button', { name: '新增材料进场申请' }).click()
  const form = await page(phone, 'materialAcceptanceAdd')
  await form.getByRole('button', { name: '材料类型' }).click()
  await chooseClass(phone, ...path)
  await page(phone, 'materialAcceptanceAdd')
  for (const [cell, name] of Object.entries(people)) {
    await form.getByRole('button', { name: cell }).first().click()
    await (await page(phone, 'onlinePeopleSelect')).getByText(name, { exact: true }).first().click()
    await page(phone, 'materialAcceptanceAdd')
  }
  await form.getByRole('button', { name: '+ 新增材料明细' }).click()
  await fillLine(phone, typed)
  await form.getByRole('button', { name: '+ 从封样中选择' }).click()
  const samples = await page(phone, 'materialAcceptanceSampleList')
  await samples.getByRole('listitem').first().getByRole('checkbox').click()
  await phone.page.getByRole('button', { name: '提交' }).last().click()
  await page(phone, 'materialAcceptanceAdd')
  await form.getByRole('listitem').nth(1).getByRole('button', { name: '编辑' }).click()
  return fillLine(phone, sealed)
}
