import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SampleServer } from '../server/start'
import { startSite, TestPhone } from './support/site'

let server: SampleServer

beforeAll(async () => {
  server = await startSite()
})
afterAll(() => server.close())

interface Globals {
  NativeUtil: {
    session(key: string, value?: unknown): unknown
    openPage(route: string, query: object): void
  }
  EventUtil: { on(event: string, listener: (event: unknown, data: unknown) => void): void }
  DBUtils: { sql: { select(table: string): Promise<unknown[]> } }
  answers: number
}

interface Person {
  id: string
  username: string
}

/** A phone on which a test opens the people choosers from the workbench, as forms do. */
async function phoneWithOpener() {
  const phone = await TestPhone.signedIn(server, '13800000001')
  const opener = await phone.view('#/index')
  await opener.waitForFunction(async () => {
    const { DBUtils } = window as unknown as Globals
    return (await DBUtils.sql.select('t_participants')).length
  })
  await opener.evaluate(() => {
    const page = window as unknown as Globals
    page.answers = 0
    page.EventUtil.on('PEOPLE_CHOSEN', () => page.answers++)
  })
  const ask = async (route: string, request: object) => {
    await opener.evaluate(
      ([picker, wish]) => {
        const { NativeUtil } = window as unknown as Globals
        NativeUtil.session('peopleNews', JSON.stringify({ ...wish, path: 'index' }))
        NativeUtil.openPage(picker, { callEvent: 'PEOPLE_CHOSEN' })
      },
      [route, request] as const,
    )
    await phone.inFront(`#/${route}`)
    return phone.view(`#/${route}`)
  }
  /** The number of choices that have arrived at the workbench, and the names of the people chosen last. */
  const answered = async () => {
    await phone.inFront('console')
    return opener.evaluate(() => {
      const { answers, NativeUtil } = window as unknown as Globals
      const people = JSON.parse(NativeUtil.session('selectPeopleArr') as string) as Person[]
      return [answers, ...people.map(({ username }) => username)]
    })
  }
  return { phone, ask, answered }
}

test('people who are chosen with or without a network arrive at the page that opened the chooser', async () => {
  const { phone, ask, answered } = await phoneWithOpener()
  const submit = () => phone.page.getByRole('button', { name: '提交' }).last().click()

  await phone.waitUntilCached()
  await phone.context.setOffline(true)
  const stored = await ask('peopleSelect', { type: 'checkbox', title: '选择抄送人' })
  await stored.getByRole('checkbox', { name: '周敏' }).click()
  await stored.getByPlaceholder('搜索').fill('建军')
  await stored.getByRole('checkbox', { name: '周敏' }).waitFor({ state: 'detached' })
  await stored.getByRole('checkbox', { name: '高建军' }).click()
  await submit()
  expect(await answered()).toEqual([1, '周敏', '高建军'])

  await phone.context.setOffline(false)
  const peopleArr = [{ id: 'gone', username: '老同事' }]
  const onlineChooser = await ask('onlinePeopleSelect', { type: 'checkbox', title: '选择相关人员', peopleArr })
  await onlineChooser.getByRole('checkbox', { name: '周敏' }).waitFor()
  await onlineChooser.getByPlaceholder('搜索').fill('立群')
  await onlineChooser.getByRole('checkbox', { name: '周敏' }).waitFor({ state: 'detached' })
  await onlineChooser.getByRole('checkbox', { name: '陈立群' }).click()
  await onlineChooser.getByPlaceholder('搜索').fill('小满')
  await onlineChooser.getByRole('checkbox', { name: '陈立群' }).waitFor({ state: 'detached' })
  await onlineChooser.getByRole('checkbox', { name: '田小满' }).click()
  await submit()
  expect(await answered()).toEqual([2, '老同事', '陈立群', '田小满'])

  const one = await ask('onlinePeopleSelect', { type: 'radio', title: '选择整改人', noCreater: true })
  await one.getByRole('button', { name: '周敏' }).click()
  await phone.waitForToast('不可以选择与创建人相同人员')
  await one.getByRole('button', { name: '高建军' }).click()
  expect(await answered()).toEqual([3, '高建军'])
  await phone.close()
})
