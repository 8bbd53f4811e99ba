import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { FollowUp } from './support/followUp'
import { writePhoto } from './support/photo'
import { Registration } from './support/registration'
import { startSite, TestPhone } from './support/site'

const PROBLEM = '灰缝不饱满，透光'

/** How the grid shows the room now. */
async function stateOf301(person: FollowUp) {
  const grid = await person.open('ahomeA')
  return grid.getByRole('button', { name: /^301/ }).getAttribute('aria-label')
}

it('a room changes its colour with the problem that is found there, and its file leads to all that was recorded', async () => {
  const server = await startSite()
  onTestFinished(() => server.close())
  const phones = await Promise.all(['13800000001', '13800000003'].map((number) => TestPhone.signedIn(server, number)))
  onTestFinished(async () => { await Promise.all(phones.map((phone) => phone.close())) })
  const photo = await writePhoto(phones[0]!.page, join(phones[0]!.folder, 'photo.jpg'), { width: 800, height: 600 })
  const [engineer, contractor] = phones.map((phone) => new FollowUp(phone, photo)) as [FollowUp, FollowUp]

  expect(await stateOf301(engineer)).toBe('301 可关门')
  await (await engineer.page('ahomeA')).getByRole('button', { name: /^301/ }).click()
  const file = await engineer.page('ahomeADetail')
  await file.getByText('工序验收').click()
  await file.getByRole('listitem').first().click()
  await engineer.phone.inFront('#/onlineAcceptance')
  await engineer.goBack('#/ahomeADetail')
  await file.getByText('实测实量').click()
  await file.locator('.van-cell').first().click()
  await engineer.phone.inFront('#/onlineRealQuantity')
  await engineer.goBack('#/ahomeADetail')
  await engineer.goBack('#/ahomeA')
  await engineer.goBack('console')

  await engineer.phone.open('checkProblemAdd')
  const registration = await Registration.on(engineer.phone)
  await registration.takePhoto(photo)
  await registration.choosePlace('3层', '301')
  await registration.chooseItem('砌体工程', '墙体砌筑')
  await registration.chooseDescription(PROBLEM)
  await registration.chooseRectifier('砺石建设工程有限公司', '高建军')
  await registration.chooseRetester('周敏')
  await registration.chooseDeadline()
  await registration.submit()
  await engineer.phone.inFront('console')
  expect(await stateOf301(engineer)).toBe('301 待整改')
  await (await engineer.page('ahomeA')).getByRole('button', { name: /^301/ }).click()
  await engineer.rows(await engineer.page('ahomeADetail'), PROBLEM).click()
  await (await engineer.page('projectProblemsDetail')).getByText(PROBLEM).first().waitFor()
  for (const page of ['#/ahomeADetail', '#/ahomeA', 'console']) await engineer.goBack(page)

  await (await contractor.openTodo(PROBLEM)).getByRole('button', { name: '完成整改' }).click()
  await contractor.say('已重新勾缝', true)
  expect(await stateOf301(engineer)).toBe('301 待复验')
  await engineer.goBack('console')

  await (await engineer.openTodo(PROBLEM)).getByRole('button', { name: '同意销项' }).click()
  await engineer.say('复查合格')
  expect(await stateOf301(engineer)).toBe('301 可关门')
})
