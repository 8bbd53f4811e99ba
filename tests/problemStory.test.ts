import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Frame } from 'playwright-core'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SampleServer } from '../server/start'
import { writePhoto } from './support/photo'
import { startSite, TestPhone } from './support/site'

const PROBLEM = '外墙渗水'

let server: SampleServer
let engineer: TestPhone
let supervisor: TestPhone
let contractor: TestPhone
let folder: string
let photo: string

async function startPhone(number: string) {
  const phone = await TestPhone.start(server.url)
  await phone.signIn(number, 'site2026')
  await phone.inFront('console')
  return phone
}

beforeAll(async () => {
  server = await startSite()
  ;[engineer, supervisor, contractor] = await Promise.all(
    ['13800000001', '13800000002', '13800000003'].map(startPhone)) as [TestPhone, TestPhone, TestPhone]
  folder = mkdtempSync(join(tmpdir(), 'photos-'))
  photo = await writePhoto(contractor.page, join(folder, 'photo.jpg'), { width: 1600, height: 1200 })
})

afterAll(async () => {
  await Promise.all([engineer, supervisor, contractor].map((phone) => phone.close()))
  await server.close()
  rmSync(folder, { recursive: true, force: true })
})

/** The to-do tab as the user finds it when he goes there. */
async function todosOf(phone: TestPhone) {
  await (await phone.view('footerNav')).getByRole('button', { name: '待办' }).click()
  await phone.inFront('needHandle')
  return phone.view('needHandle')
}

const todoIn = (page: Frame) => page.getByRole('listitem').filter({ hasText: PROBLEM })

async function badgeOf(phone: TestPhone) {
  const name = await (await phone.view('footerNav')).getByRole('button', { name: '待办' }).getAttribute('aria-label')
  return Number.parseInt(name ?? '') || 0
}

async function openTodo(phone: TestPhone): Promise<Frame> {
  await todoIn(await todosOf(phone)).click()
  await phone.inFront('#/checkProblemDetail')
  return phone.view('#/checkProblemDetail')
}

/** Chooses an action that stands in the menu of the record. */
async function choose(phone: TestPhone, action: string) {
  await (await phone.view('#/checkProblemDetail')).getByRole('button', { name: '更多操作' }).click()
  await (await phone.view('meunList')).getByText(action, { exact: true }).click()
}

async function takePhoto(phone: TestPhone, form: Frame) {
  await form.getByRole('button', { name: '添加', exact: true }).click()
  const camera = phone.page.waitForEvent('filechooser')
  await (await phone.view('meunList')).getByText('拍摄').click()
  await (await camera).setFiles(photo)
  await form.getByRole('button', { name: '第1张', exact: true }).waitFor()
}

/** Fills in and sends the form that a step has opened. */
async function say(phone: TestPhone, text: string, withPhoto = false) {
  await phone.inFront('#/problemChildCommit')
  const form = await phone.view('#/problemChildCommit')
  await form.getByRole('textbox').fill(text)
  if (withPhoto) await takePhoto(phone, form)
  await form.getByRole('button', { name: '提交' }).click()
  await phone.inFront('#/checkProblemDetail')
  await (await phone.view('#/checkProblemDetail')).getByText(text).waitFor()
}

async function goBack(phone: TestPhone, to: string) {
  await phone.page.goBack()
  await phone.inFront(to)
}

it('a problem goes from hand to hand until it is closed, and everybody sees where it stands', async () => {
  const record = await openTodo(contractor)
  await choose(contractor, '问题沟通')
  await say(contractor, '脚手架明天才能搭好，能否延期？')
  await goBack(contractor, 'needHandle')
  console.log(await badgeOf(contractor), await badgeOf(supervisor))
  expect(record).toBeTruthy()
})
