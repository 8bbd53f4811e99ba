import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { MeasuringUser } from './support/measuring'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

/** Measured by floor. One of its sub-items has two values at each point: from -3 to 3, and from 0 to 5. */
const ITEM = '门窗安装'
const SUB_ITEM = '洞口尺寸'
/** Another sub-item, with one value at each point: from 0 to 2.5. */
const OTHER_SUB_ITEM = '框体垂直度'
/** A unit without any measurements in the sample data. */
const UNIT = '7#楼-1'
const FLOOR = '3层'
const PLACE = `${UNIT}-${FLOOR}`

let server: SampleServer
let contractor: MeasuringUser
let supervisor: MeasuringUser
let owner: MeasuringUser
let photo: string

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    ['13800000003', '13800000002', '13800000001'].map((number) => TestPhone.signedIn(server, number)),
  )
  photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  ;[contractor, supervisor, owner] = phones.map((phone) => new MeasuringUser(phone, photo)) as [
    MeasuringUser,
    MeasuringUser,
    MeasuringUser,
  ]
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner].map(({ phone }) => phone.close()))
  await server.close()
})

/**
 * Opens the unit in the chooser. Returns the floor's button, and the share of the unit that each party has measured.
 */
async function look(person: MeasuringUser) {
  const parts = await person.chooseIn(UNIT, ITEM)
  const floor = parts.getByRole('button', { name: new RegExp(`^${FLOOR}`) })
  await floor.waitFor()
  return {
    floor,
    parts,
    coverage: () => parts.locator('strong').allInnerTexts(),
    async openPlan() {
      await person.tapTitleButton('平面图测点')
      // The hint moves the floors down: a click before would miss.
      await parts.getByText('请点选部位').waitFor()
      await floor.click()
    },
  }
}

it('measured counts that are entered without a network survive a killed browser, and are sent from the drafts', async () => {
  await contractor.phone.context.setOffline(true)
  const { floor } = await look(contractor)
  await floor.click()
  const form = await contractor.count({ [SUB_ITEM]: [600, 700] })
  await expect.poll(() => form.getByText('合格率').innerText()).toBe('合格率：0.00%')
  await contractor.count({ [SUB_ITEM]: [400, 600] })
  await contractor.count({ [SUB_ITEM]: [400, 450] })
  await expect.poll(() => form.getByLabel('计算爆点数').first().inputValue()).toBe('400')
  await contractor.count({ [SUB_ITEM]: [10, 1] })
  await contractor.takePhoto()
  await form.getByRole('button', { name: '提交实测结果' }).click()
  await contractor.phone.waitForToast('已保存为草稿')
  await contractor.phone.inFront('#/selectQuantityParts')

  const { folder } = contractor.phone
  await contractor.phone.kill()
  contractor = new MeasuringUser(await TestPhone.start(server.url, { folder }), photo)
  await contractor.phone.inFront('console')
  await contractor.phone.open('draftList')
  await (await contractor.page('draftList')).getByText(PLACE).click()
  const draft = await contractor.page('realQuantity')
  await expect.poll(() => draft.getByText('合格率').innerText()).toBe('合格率：90.00%')
  await draft.getByRole('button', { name: '第1张', exact: true }).waitFor()
  await draft.getByRole('button', { name: '提交实测结果' }).click()
  await contractor.phone.waitForToast('上传数据成功!')
  await (await contractor.page('draftList')).getByText('没有草稿').waitFor()
  await contractor.goBack('console')

  const seen = await look(owner)
  await expect.poll(() => seen.floor.getAttribute('aria-label')).toBe(`${FLOOR} 施工`)
  await expect.poll(() => seen.coverage()).toEqual(['7.69%', '0%', '0%'])
  await owner.goBack('console')
})

it('points that are measured on the plan wait for the synchronisation, and block a second entry for the floor', async () => {
  const { floor, openPlan } = await look(supervisor)
  await openPlan()
  await supervisor.measure(30, 45, '-3', '5')
  await supervisor.measure(45, 45, '0.05', '-0.05')
  await supervisor.measure(60, 45, '3.01', '6')
  const plan = await supervisor.measure(75, 45, '2', '0')
  await expect.poll(() => plan.getByRole('status').first().innerText()).toMatch(/已测点：4\s*计算点：8\s*计算爆点：3/)
  expect(
    await plan.locator('.dot:not(.planned)').evaluateAll((dots) => dots.map((dot) => dot.classList.contains('burst'))),
  ).toEqual([false, true, true, false])
  await supervisor.tapTitleButton('保存')
  await supervisor.pick('稍后同步', 'dialog')
  await supervisor.phone.waitForToast('已保存为待上传')
  await supervisor.phone.inFront('#/selectQuantityParts')
  await openPlan()
  await (await supervisor.page('photoRealQuantity')).getByText('已测点：4').waitFor()
  await supervisor.goBack('#/selectQuantityParts')
  await floor.click()
  await supervisor.phone.waitForToast('已存在待上传数据,请先处理')
  await supervisor.goBack('console')
  await supervisor.synchronise()

  const after = await look(supervisor)
  await expect.poll(() => after.floor.getAttribute('aria-label')).toBe(`${FLOOR} 监理`)
  await after.floor.click()
  const form = await supervisor.page('realQuantity')
  await expect.poll(() => form.getByText('合格率').allInnerTexts()).toEqual(['合格率：62.50%'])
  await supervisor.goBack('#/selectQuantityParts')
  await supervisor.goBack('console')
  await supervisor.phone.open('draftList')
  await (await supervisor.page('draftList')).getByText('没有草稿').waitFor()
  await supervisor.goBack('console')
})

it("points that the owner finds out of tolerance in two goes become the contractor's to-do, and he records his counts anew", async () => {
  const { floor, coverage, openPlan } = await look(owner)
  await openPlan()
  await owner.measure(50, 45, '5', '6')
  await owner.goBack('#/selectQuantityParts')
  await owner.phone.waitForToast('测点已保存在手机上，在平面图上点“保存”才会提交')
  await openPlan()
  const plan = await owner.page('photoRealQuantity')
  await owner.phone.page.getByText(SUB_ITEM).click()
  await plan.getByRole('button', { name: OTHER_SUB_ITEM, exact: true }).click()
  await plan.getByText(`另有测点未提交：${SUB_ITEM}`).waitFor()
  await owner.measure(30, 45, '3')
  await owner.tapTitleButton('保存')
  await owner.pick('立即上传', 'dialog')
  await plan.getByText('通知整改').click()
  await plan.getByRole('button', { name: '确认' }).click()
  const problem = await owner.page('realQuantityCheckProblemAdd')
  await problem.getByText(`${ITEM}-${OTHER_SUB_ITEM}、${SUB_ITEM}`).waitFor()
  await problem.getByRole('button', { name: '责任单位' }).click()
  await (await owner.page('companyPage')).getByText('砺石建设工程有限公司', { exact: true }).first().click()
  await (await owner.page('peopleSelect')).getByText('高建军', { exact: true }).first().click()
  await owner.page('realQuantityCheckProblemAdd')
  await owner.tapTitleButton('提交')
  await owner.page('photoRealQuantity')
  await owner.goBack('#/selectQuantityParts')
  await expect.poll(() => floor.getAttribute('aria-label')).toBe(`${FLOOR} 甲方`)
  await expect.poll(() => coverage()).toEqual(['7.69%', '7.69%', '7.69%'])
  await owner.goBack('console')

  await (await contractor.phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
  await contractor.phone.inFront('needHandle')
  await (
    await contractor.phone.view('needHandle')
  )
    .getByRole('listitem')
    .filter({ hasText: '实测不合格' })
    .first()
    .waitFor()
  await (await contractor.phone.view('footerNav')).getByRole('button', { name: '工作台' }).click()

  const own = await look(contractor)
  await expect.poll(() => own.floor.getAttribute('aria-label')).toBe(`${FLOOR} 甲方`)
  await own.floor.click()
  const form = await contractor.count({ [SUB_ITEM]: [20, 1] })
  await form.getByRole('button', { name: '重新填报' }).click()
  await contractor.pick('确定', 'dialog')
  await contractor.phone.inFront('#/selectQuantityParts')
  await contractor.goBack('console')
})

const rates = ['95.00%', '62.50%', '0.00%']

it('the pass rates of a floor are the same on the pages from the server and on those from the phone', async () => {
  await owner.phone.open('measuredRealQuantityIndex')
  const list = await owner.page('measuredRealQuantityIndex')
  await expect.poll(() => list.getByRole('listitem').filter({ hasText: PLACE }).count()).toBe(3)
  await owner.tapTitleButton('统计')
  const buildings = await owner.page('onlineSummaryStatistics')
  await buildings.getByText('切换检查项').click()
  await owner.pick(ITEM)
  const building = buildings.getByRole('button', { name: /^7#楼/ })
  await expect.poll(() => building.locator('.rate').allInnerTexts()).toEqual(rates)
  await building.click()
  await owner.pick('1')
  const floors = await owner.page('onlineFloorSummaryStatistics')
  await floors.getByRole('button', { name: /^3层/ }).click()
  const result = await owner.page('onlineRealQuantity')
  await result.getByText('合格率：95.00%').waitFor()
  await result.getByRole('button', { name: '第1张', exact: true }).waitFor()
  await result.getByRole('tab', { name: '监理单位' }).click()
  await result.getByText('合格率：62.50%').waitFor()
  await result.getByRole('tab', { name: '建设单位' }).click()
  for (const name of [SUB_ITEM, OTHER_SUB_ITEM])
    await result.locator('section').filter({ hasText: name }).getByText('合格率：0.00%').waitFor()

  await contractor.synchronise()
  const place = await (
    await contractor.phone.view('console')
  ).evaluate(async () => {
    const { DBUtils } = window
    const [unit] = await DBUtils.sql.select('t_measureList_measureModel', { BuildingName: '7#楼' })
    const { BuildingID, BuildingUnitID } = unit as { BuildingID: string; BuildingUnitID: string }
    return new URLSearchParams({ BuildingID, BuildingUnitID, BuildingName: 'x' }).toString()
  })
  await contractor.phone.open(`summaryStatistics?${place}`)
  const local = await contractor.phone.view('#/summaryStatistics')
  await local.getByText('切换检查项').click()
  await contractor.pick(ITEM)
  const floor = local.locator('.row').filter({ hasText: /^3层/ })
  await expect.poll(() => floor.locator('.rate').allInnerTexts()).toEqual(rates)
})
