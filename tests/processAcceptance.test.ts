import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import type { AcceptanceDraft } from '../src/services/processAcceptance'
import { AcceptanceUser } from './support/acceptances'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const ITEM = ['土建', '防水', '卫生间防水第一遍'] as const
const NAME = ITEM[2]

let server: SampleServer
let contractor: AcceptanceUser
let supervisor: AcceptanceUser
let owner: AcceptanceUser
let photo: string

beforeAll(async () => {
  server = await startSite()
  const phones = await Promise.all(
    ['13800000003', '13800000002', '13800000001'].map((number) => TestPhone.signedIn(server, number)),
  )
  photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 1600, height: 1200 })
  ;[contractor, supervisor, owner] = phones.map((phone) => new AcceptanceUser(phone, photo)) as [
    AcceptanceUser,
    AcceptanceUser,
    AcceptanceUser,
  ]
})

afterAll(async () => {
  await Promise.all([contractor, supervisor, owner].map(({ phone }) => phone.close()))
  await server.close()
})

it('an application that is drafted without a network survives a killed browser, and its rooms are blocked meanwhile', async () => {
  await contractor.phone.context.setOffline(true)
  let places = await contractor.choosePlaces(...ITEM)
  await places.getByText('1#楼-2', { exact: true }).click()
  for (const room of ['403', '404']) await places.getByRole('button', { name: room, exact: true }).click()
  await places.getByRole('button', { name: '确认验收部位' }).click()
  await contractor.takePhoto(0)
  const point = await contractor.takePhoto(1)
  await point.getByPlaceholder('补充说明').fill('附加层已做，阴角做成圆弧')
  await contractor.goBack('#/selectParts')
  await contractor.goBack('#/selectTree')
  await contractor.goBack('console')

  places = await contractor.choosePlaces(...ITEM)
  await places.getByText('1#楼-2', { exact: true }).click()
  await places.getByRole('button', { name: '草稿 1' }).waitFor()
  await places.getByRole('button', { name: '403', exact: true }).click()
  await contractor.phone.waitForToast('该楼层已存在草稿，请前往草稿页面查看')
  await expect
    .poll(() => places.getByRole('button', { name: '403', exact: true }).getAttribute('aria-pressed'))
    .toBe('false')

  const { folder } = contractor.phone
  await contractor.phone.kill()
  const phone = await TestPhone.start(server.url, { folder })
  await phone.inFront('console')
  contractor = new AcceptanceUser(phone, photo)
  await phone.open('draftList')
  await (await contractor.page('draftList')).getByText(NAME).click()
  const form = await contractor.page('acceptance')
  await expect.poll(() => form.getByPlaceholder('补充说明').nth(1).inputValue()).toBe('附加层已做，阴角做成圆弧')
  await contractor.chooseFor('验收人', '陈立群')
  await contractor.press('申请验收')
  await phone.inFront('#/draftList')
})

it('an application for acceptance is rejected, sent again, handed to another acceptor and accepted', async () => {
  let form = await supervisor.openTodo(NAME)
  await form.getByText('1#楼-2-403，1#楼-2-404').waitFor()
  await supervisor.takePhoto(0)
  await supervisor.press('验收不通过')
  await supervisor.phone.inFront('needHandle')

  await contractor.goBack('console')
  await contractor.synchronise()
  await contractor.phone.open('acceptanceList')
  const todos = await contractor.page('acceptanceList')
  await todos.getByRole('listitem').filter({ hasText: NAME }).filter({ hasText: '验收不通过' }).first().click()
  await contractor.takePhoto(0)
  await contractor.press('申请验收')
  await contractor.phone.inFront('#/acceptanceList')
  // The application has left the contractor's to-dos.
  await expect.poll(() => todos.getByRole('listitem').filter({ hasText: '1#楼-2-403' }).count()).toBe(0)

  await supervisor.openTodo(NAME)
  await supervisor.press('重选验收人')
  const people = await supervisor.page('againAssignList')
  await people.getByRole('button', { name: '验收人' }).click()
  await supervisor.phone.inFront('onlinePeopleSelect')
  await (await supervisor.phone.view('onlinePeopleSelect')).getByText('周敏', { exact: true }).first().click()
  await supervisor.phone.inFront('#/againAssignList')
  await supervisor.phone.page.getByRole('button', { name: '提交' }).last().click()
  form = await supervisor.page('acceptance')
  await expect.poll(() => form.getByRole('button', { name: '验收通过' }).count()).toBe(0)

  await owner.openTodo(NAME)
  await owner.takePhoto(0)
  await owner.press('验收通过')
  await owner.phone.inFront('needHandle')
  await owner.phone.open('acceptanceIndex')
  const row = (await owner.page('acceptanceIndex')).getByRole('listitem').filter({ hasText: '1#楼-2-403,1#楼-2-404' })
  await row.filter({ hasText: '验收通过' }).click()
  await owner.page('acceptance')
  await owner.phone.page.getByRole('button', { name: '日志' }).last().click()
  const log = await owner.page('acceptanceLog')
  await expect
    .poll(async () => (await log.getByRole('listitem').locator('b').allInnerTexts()).map((text) => text.trim()))
    .toEqual(['申请验收', '验收不通过', '申请验收', '更换验收人', '验收通过'])
})

it('a floor is blocked while an application for it is open, and free again once that is voided', async () => {
  await contractor.goBack('console')
  let places = await contractor.choosePlaces('土建', '主体结构', '剪力墙钢筋绑扎')
  await places.getByText('1#楼-2', { exact: true }).click()
  const floor = places.getByRole('button', { name: /^12层/ })
  await floor.click()
  await places.getByRole('button', { name: '确认验收部位' }).click()
  await contractor.pickPhoto(0)
  await contractor.press('申请验收')
  await contractor.phone.inFront('#/selectParts')
  // The floor is blocked now.
  await expect.poll(() => floor.getAttribute('aria-disabled')).toBe('true')

  await contractor.goBack('#/selectTree')
  await contractor.goBack('console')
  await contractor.phone.open('acceptanceIndex')
  const list = await contractor.page('acceptanceIndex')
  const row = list.getByRole('listitem').filter({ hasText: '1#楼-2-12层' })
  await row.click()
  await contractor.press('作废')
  await (await contractor.phone.view('dialog')).getByRole('button', { name: '确定' }).click()
  await row.filter({ hasText: '已作废' }).waitFor()
  await contractor.page('acceptanceIndex')
  await contractor.goBack('console')

  places = await contractor.choosePlaces('土建', '主体结构', '剪力墙钢筋绑扎')
  await places.getByText('1#楼-2', { exact: true }).click()
  await expect.poll(() => places.getByRole('button', { name: /^12层/ }).getAttribute('aria-disabled')).toBe('false')
})

it('a second application that was begun without a network opens from the list and the grid of floors, and both show its next steps', async () => {
  const STEP = '卫生间防水第二遍'
  const overdue = supervisor.rows(await supervisor.open('acceptanceIndex'), STEP).filter({ hasText: '已逾期' })
  await overdue.first().click()
  await supervisor.takePhoto(0)
  await supervisor.press('验收不通过')
  await supervisor.phone.inFront('#/acceptanceIndex')

  const { phone } = contractor
  const row = contractor.rows(await contractor.open('acceptanceIndex'), STEP).first()
  await row.filter({ hasText: '已逾期' }).filter({ hasText: '验收不通过' }).click()
  await contractor.page('acceptance')
  await phone.context.setOffline(true)
  await contractor.takePhoto(0)
  await contractor.press('申请验收')
  await phone.waitForToast('当前无可用网络，已保存为草稿')
  await phone.inFront('#/acceptanceIndex')
  const place = await (
    await phone.view('console')
  ).evaluate(async () => {
    const [draft] = await window.DBUtils.sql.select<AcceptanceDraft>('t_local_acceptance')
    const { BuildingID, BuildingUnitID } = draft!.ProcessAcceptanceSiteList[0]!
    return { BuildingID, BuildingUnitID, ProID: draft!.ProcessAcceptanceModel.ProID }
  })
  await phone.context.setOffline(false)
  const openGrid = async (user: AcceptanceUser, color: string) => {
    const opener = await user.phone.view('#/acceptanceIndex')
    await opener.evaluate((building) => void window.NativeUtil.openPage('progressSummary', building), place)
    const grid = await user.page('progressSummary')
    const floor = grid.getByRole('row').filter({ has: grid.getByText('2层', { exact: true }) })
    return floor.locator(`td[style*="${color}"]`)
  }
  const rejected = await openGrid(contractor, '237, 63, 20')
  await rejected.waitFor()
  await phone.context.setOffline(true)
  await rejected.click()
  await (await phone.view('list')).getByText('验收不通过').click()
  await (await contractor.page('acceptance')).getByRole('button', { name: '更多操作' }).waitFor()
  await contractor.goBack('#/progressSummary')
  await contractor.goBack('#/acceptanceIndex')
  await phone.context.setOffline(false)
  await row.click()
  await contractor.press('申请验收')
  await phone.inFront('#/acceptanceIndex')
  await row.filter({ hasText: '待验收' }).filter({ hasNotText: '已逾期' }).waitFor()

  const waiting = await openGrid(supervisor, '255, 168, 0')
  await waiting.click()
  await (await supervisor.phone.view('list')).getByText('待验收').click()
  await supervisor.takePhoto(0)
  await supervisor.press('验收通过')
  await supervisor.phone.inFront('#/progressSummary')
  await expect.poll(() => waiting.count()).toBe(0)
})
