/*
 * Checks the lists of to-dos and drafts as a user works with them: by swipe, tap and keyboard.
 * Both tests share the server, but each signs in a phone of its own and closes it at the end. They
 * follow a record through its list and then compare the number on the button that leads there.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

test('a to-do that is set done with a swipe moves to the done ones, and the number on the tab goes down', async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  const frame = await phone.view('footerNav')
  const tab = frame.getByRole('button', { name: /\d 待办/ })
  await tab.click()
  // Read before anything changes, because the name of `badge` builds on it: with 5 to-dos at
  // first, it waits for `4 待办`.
  const waiting = Number.parseInt(await tab.innerText(), 10)
  const badge = frame.getByRole('button', { name: `${waiting - 1} 待办` })
  const tasks = await phone.view('needHandle')
  const row = tasks.getByRole('listitem').filter({ hasText: '剪力墙钢筋绑扎' })

  await row.getByRole('button', { name: '剪力墙钢筋绑扎' }).press('Space')
  await phone.inFront('#/acceptance?ID=')
  await phone.goBack()
  await phone.inFront('needHandle')
  // Having opened the to-do once must remove its mark for unread ones.
  await row.getByRole('img', { name: '未读' }).waitFor({ state: 'detached' })

  const { x, y, width } = (await row.boundingBox())!
  const done = row.getByRole('button', { name: '置为 已办', exact: true })
  // The button counts as hidden while it begins at or beyond the right edge of the row, as
  // measured before the swipe.
  const isHidden = async () => (await done.boundingBox())!.x >= x + width
  // Starts 40 px inside the right edge and moves 150 px to the left.
  await phone.swipe({ x: x + width - 40, y: y + 20 }, -150)
  await expect.poll(isHidden).toBe(false)
  // A tap on the swiped row only hides its button again.
  await row.getByText('剪力墙钢筋绑扎').click()
  await expect.poll(isHidden).toBe(true)
  await phone.inFront('needHandle')
  // The button also appears when the keyboard moves the focus to it.
  await done.focus()
  await done.click()
  await badge.waitFor()
  await row.waitFor({ state: 'detached' })

  await tasks.getByRole('tab', { name: '已办' }).click()
  // The locator searches anew each time, so the same `row` now finds the to-do among the done
  // ones.
  await row.waitFor()
  // The button in the footer must lead back to the waiting ones, although the done ones were
  // chosen last.
  await badge.click()
  await tasks.getByRole('tab', { name: '待办', selected: true }).waitFor()
  await row.waitFor({ state: 'detached' })
  await phone.close()
})

test('a record that waits for upload is deleted from the drafts only after a question that names it', async () => {
  const phone = await TestPhone.signedIn(server, '13800000001')
  const workbench = await phone.view('console')
  await workbench.evaluate(async () => {
    const { DBUtils } = window as unknown as {
      DBUtils: { saveRecords(table: string, key: string, rows: object[]): Promise<void> }
    }
    // Status 200 marks the record that waits for upload, 0 an ordinary draft.
    await DBUtils.saveRecords('t_local_check', 'saveLocalTime', [
      { saveLocalTime: 1, ProblemType: 1, ProblemDescription: '集水井盖板缺失', missionStatus: 200 },
      { saveLocalTime: 2, ProblemType: 1, ProblemDescription: '外墙渗水', missionStatus: 0 },
    ])
  })
  await phone.open('draftList')
  const drafts = await phone.view('#/draftList')
  await drafts.getByText('外墙渗水').waitFor()
  await phone.page.getByRole('button', { name: '编辑' }).click()
  await drafts.getByRole('listitem').filter({ hasText: '集水井盖板缺失' }).getByRole('checkbox').click()

  // Fails unless the question names the record, whichever answer follows.
  const remove = async (answer: string) => {
    await drafts.getByRole('button', { name: '删除', exact: true }).click()
    const question = await phone.view('dialog')
    await question.getByText('集水井盖板缺失').waitFor()
    await question.getByText(answer, { exact: true }).click()
  }
  // The second call finds the record in the question only if cancelling has kept both the record
  // and its selection.
  await remove('取消')
  await remove('删除')
  await drafts.getByText('集水井盖板缺失').waitFor({ state: 'detached' })
  await phone.inFront('#/draftList')
  await phone.goBack()
  // Only the selected record is gone: the other draft still counts.
  await workbench.getByRole('button', { name: '草稿 1' }).waitFor()
  await phone.close()
})
