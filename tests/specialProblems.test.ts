/*
 * Follows the problems of inspections on one sample server: filtering their list, commenting on
 * one over a broken network, and taking three of them from a draft to a closed batch. The
 * contractor's phone is opened once and serves all the tests, whereas team() opens phones for the
 * test that calls it and has them closed when that test finishes. The first two tests end on the
 * console, which leaves the shared phone in a known place for the next one. In the last test four
 * phones take turns, and a step often waits until one phone shows what was done on another.
 */
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest'
import { sampleId } from '../server/company/records'
import type { SampleServer } from '../server/start'
import { breakNetwork } from './support/brokenLine'
import { InspectionUser } from './support/inspections'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const ITEM = '混凝土强度'
const [WALL, WINDOW, EDGE] = ['墙根烂根，露筋约 2 m', '窗台下口渗漏', '临边防护缺失'] as const

let server: SampleServer
let contractor: InspectionUser

/** Starts a phone for each of these users. */
const team = (...numbers: string[]) =>
  Promise.all(
    numbers.map(async (number) => {
      const phone = await TestPhone.signedIn(server, number)
      onTestFinished(() => phone.close())
      // This is the photo that beforeAll writes for the contractor. So team() can be called only
      // after the contractor has been set up, and the file name must be the same in both places.
      return new InspectionUser(phone, join(contractor.phone.folder, 'photo.jpg'))
    }),
  )

beforeAll(async () => {
  server = await startSite()
  const phone = await TestPhone.signedIn(server, '13800000003')
  contractor = new InspectionUser(
    phone,
    await writePhoto(phone.page, join(phone.folder, 'photo.jpg'), { width: 800, height: 600 }),
  )
})

afterAll(async () => {
  await contractor.phone.close()
  await server.close()
})

it('the problem list can be filtered by the days on which problems were raised', async () => {
  const list = await contractor.open('projectProblems')
  // Waits for a listed problem first, so that the empty list further down is the filter's work.
  await contractor.rows(list, '待整改').first().waitFor()
  await contractor.tapTitleButton('筛选')
  await list.getByRole('button', { name: '开始日期' }).click()
  // Takes the year from the clock of the page, not of the test process. A start date in the next
  // year, such as 2031 when the page says 2030, lies after every problem raised so far.
  const nextYear = await list.evaluate(() => new Date().getFullYear() + 1)
  await list.getByText(String(nextYear), { exact: true }).click()
  await list.getByRole('button', { name: '确认' }).click()
  await list.getByRole('button', { name: '确定' }).click()
  await list.getByText('没有符合条件的记录').waitFor()
  await contractor.goBack('console')
})

it('a comment that could not be sent is still in the form, and one whose response was lost is recorded once', async () => {
  // The id is built in two steps: the batch's id comes first, and that id followed by " 0" gives
  // the id of the problem.
  const CheckProblemID = sampleId(`${sampleId('inspection batch')} 0`)
  const record = await contractor.open(`ProjectProblemsDetail?CheckProblemID=${CheckProblemID}`)
  const text = '窗台已重做防水'

  // Without "after" the comment doesn't reach the server. With it, as further below, the comment
  // is recorded and just the response is lost.
  let mend = breakNetwork(server, { action: 'CheckProblem/Communication' })
  let form = await contractor.begin('问题沟通')
  await form.getByRole('textbox').fill(text)
  await contractor.addPhoto(form.locator('.pic-add'), 'projectProblemsCommunicate')
  await contractor.sendStep()
  mend()

  form = await contractor.begin('问题沟通')
  await expect.poll(() => form.getByRole('textbox').inputValue()).toBe(text)
  await form.getByRole('button', { name: '第1张', exact: true }).waitFor()
  mend = breakNetwork(server, { action: 'CheckProblem/Communication', after: true })
  await contractor.sendStep()
  await record.getByText(text).waitFor()
  mend()
  form = await contractor.begin('问题沟通')
  // The empty form shows that the phone regards the comment as sent, and the single entry checked
  // next shows that it wasn't recorded twice.
  await expect.poll(() => form.getByRole('textbox').inputValue()).toBe('')
  await expect.poll(() => record.getByText(text).count()).toBe(1)
  await contractor.goBack('#/ProjectProblemsDetail')
  await contractor.goBack('console')
})

it('the problems of an inspection batch are raised, assigned, rectified and closed, and the batch itself is closed', async () => {
  const people = await team('13800000006', '13800000002', '13800000001')
  const [inspector, second, manager] = people as [InspectionUser, InspectionUser, InspectionUser]
  const ownBatch = await inspector.createBatch({ manager: '周敏', colleague: '陈立群' })

  // Brings the new batch onto this phone while there is a network, because openBatch() below has
  // to work offline.
  await second.synchroniseAll()
  await second.phone.context.setOffline(true)
  const batch = await second.openBatch()
  await batch.getByRole('button', { name: `拍照 ${ITEM}` }).click()
  await second.describe(WALL)
  await second.phone.waitForToast('当前无可用网络，已保存为草稿')
  await second.page('specialInspection')
  // A draft already counts as a problem of its item. After it has been submitted the count must
  // still be 1: the draft becomes the problem and isn't added to it.
  await second.expectCount(batch, ITEM, 1)

  await second.phone.context.setOffline(false)
  await batch.getByRole('button', { name: '草稿 1' }).click()
  await (await second.page('draftList')).getByText(WALL).click()
  await second.page('inspectionProblemAdd')
  await second.tapTitleButton('提交')
  await second.phone.waitForToast('提交成功')
  await second.page('draftList')
  await second.goBack('#/specialInspection')
  // The exact name without a number means that no draft is left.
  await batch.getByRole('button', { name: '草稿', exact: true }).waitFor()
  await second.expectCount(batch, ITEM, 1)

  // The second problem is raised on the page of its item, the third one by the other inspector.
  await batch.getByText(ITEM).first().click()
  const item = await second.page('inspectionDetail')
  await item.getByRole('button', { name: '新增问题' }).click()
  await second.describe(WINDOW)
  await second.page('inspectionDetail')
  await second.rows(item, WINDOW).waitFor()
  await second.goBack('#/specialInspection')
  await second.expectCount(batch, ITEM, 2)
  await second.goBack('#/inspectionBatchList')
  await second.goBack('console')
  await ownBatch.getByRole('button', { name: `拍照 ${ITEM}` }).click()
  await inspector.describe(EDGE)
  await inspector.page('specialInspection')
  // Two problems come from the second inspector and one from this phone, whose page has been open
  // since createBatch().
  await inspector.expectCount(ownBatch, ITEM, 3)

  // All three problems are to-dos of the project manager, who assigns them together.
  const todos = await manager.openTodos()
  for (const text of [WALL, WINDOW, EDGE]) await manager.rows(todos, text).waitFor()
  const problems = await manager.openProblems()
  const todoBatches = await manager.phone.view('#/specialCheckBatchList')
  // Taken before the problems are assigned, because other batches may be waiting for the manager
  // too. Below, the list must be shorter by exactly one.
  const count = await todoBatches.getByRole('listitem').count()
  await manager.tab(problems, '待指派', 3).click()
  // all() returns the boxes present at that moment and doesn't wait for them, so without this line
  // the loop could run over an empty list and tick nothing.
  await manager.rows(problems, WALL).getByRole('checkbox').waitFor()
  for (const tick of await problems.getByRole('checkbox').all()) await tick.click()
  await manager.assign('砺石建设工程有限公司', '高建军', '陈立群')
  await manager.tab(problems, '待整改', 3).waitFor()
  await expect.poll(() => manager.rows(problems, '待指派').count()).toBe(0)
  await manager.goBack('#/specialCheckBatchList')
  // Nothing in the batch waits for him any more.
  await expect.poll(() => todoBatches.getByRole('listitem').count()).toBe(count - 1)
  await manager.goBack('needHandle')
  for (const text of [WALL, WINDOW, EDGE]) await manager.rows(todos, text).waitFor({ state: 'detached' })

  // The contractor rectifies a problem. The second inspector first refuses and then accepts it.
  await contractor.rows(await contractor.openTodos(), WALL).waitFor()
  const own = await contractor.open('projectProblems')
  await own.getByRole('button', { name: '我整改的' }).click()
  await contractor.rows(own, WALL).first().click()
  await contractor.say('整改回复', '已凿除修补', true)
  await contractor.goBack('#/projectProblems')
  await contractor.rows(own, WALL).filter({ hasText: '待销项' }).waitFor()

  await second.rows(await second.openTodos(), WALL).waitFor()
  const followed = await second.openProblems()
  await second.rows(followed, WALL).first().click()
  await second.say('不同意销项', '修补处仍有孔洞')
  await second.goBack('#/specialCheckProblemList')
  await contractor.rows(own, WALL).first().click()
  await contractor.say('整改回复', '已灌浆', true)
  await second.rows(followed, WALL).first().click()
  await second.say('同意销项', '复查合格')
  await second.goBack('#/specialCheckProblemList')
  // One of the three problems is closed, and 1 / 3 gives 33.33%. The refused attempt before it
  // doesn't count.
  await followed.getByText('整改完成率：33.33%').waitFor()
  await second.tab(followed, '已销项', 1).waitFor()
  await second.goBack('#/specialCheckBatchList')
  await second.goBack('needHandle')
  await second.rows(await second.openTodos(), WALL).waitFor({ state: 'detached' })

  // The batch is finished, reopened and closed. A closed batch disappears from all phones.
  await ownBatch.getByRole('button', { name: '检查完毕' }).click()
  await ownBatch.getByRole('button', { name: '取消完成检查' }).waitFor()
  const messages = await manager.open('console/messageList')
  await messages.getByText('专项检查已完成').first().click()
  await manager
    .rows(await manager.page('inspectionProblemList'), WALL)
    .filter({ hasText: '已销项' })
    .waitFor()
  await ownBatch.getByRole('button', { name: '取消完成检查' }).click()
  await ownBatch.getByRole('button', { name: '检查完毕' }).waitFor()
  // The button that closes the batch is reached through this tab.
  await ownBatch.getByRole('tab', { name: '概况信息' }).click()
  await ownBatch.getByRole('button', { name: '关闭检查批次' }).click()
  await inspector.answerDialog('继续')
  const batches = await inspector.page('inspectionBatchList')
  // One other batch stays in the list. The number depends on the sample data, so a further open
  // batch there would change it here and in the last line.
  await expect.poll(() => batches.getByRole('button', { name: '开始巡检' }).count()).toBe(1)
  // The batch was closed on another phone, and this one learns of it by synchronising.
  await second.synchroniseAll()
  const kept = await second.waitForList(await second.open('inspectionBatchList'))
  await expect.poll(() => kept.getByRole('button', { name: '开始巡检' }).count()).toBe(1)
})
