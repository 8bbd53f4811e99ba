import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ResponseObject } from '../envelope'
import { type SampleServer, samplePassword, startServer } from '../start'

let server: SampleServer

beforeAll(async () => {
  server = await startServer({ port: 0 })
})
afterAll(() => server.close())

async function post(action: string, fields: object) {
  const response = await fetch(`${server.url}/${action}`, { method: 'POST', body: JSON.stringify(fields) })
  return (await response.json()) as ResponseObject
}

/** Signs in as this person. Returns a function that sends requests to the server. */
async function signIn(UserName: string) {
  const { Msg: Token } = await post('MORV.Api.Login/Account/VENAPPLogin', {
    PostContent: { UserName, Password: samplePassword },
  })
  return async <T>(action: string, PostContent: unknown) =>
    (await post(`MORV.Api.Admin/${action}`, { Token, PostContent, saveLocalTime: randomUUID() })).PostContent as T
}

it('a user counts, lists and closes only his own tasks', async () => {
  const [contractor, manager] = await Promise.all([signIn('13800000003'), signIn('13800000006')])
  const count = (ask: typeof contractor) => ask<number>('UserTask/GetMyCount', { Status: 1 })
  const [before, others] = await Promise.all([count(contractor), count(manager)])
  const { Items } = await contractor<{ Items: { UserTaskID: string; ModuleCode: number }[] }>('UserTask/GetMyPage', {
    ModuleCodeList: [1],
    Status: 1,
    OrderBy: 'CreateTime DESC',
  })
  expect(new Set(Items.map(({ ModuleCode }) => ModuleCode))).toEqual(new Set([1]))

  const done = { ID: Items[0]!.UserTaskID, int1: 2 }
  await manager('UserTask/UpdateStatus', done)
  expect(await count(contractor)).toBe(before)
  await contractor('UserTask/UpdateStatus', done)
  expect([await count(contractor), await count(manager)]).toEqual([before - 1, others])
})

it('a message is sent to the phone until it has been read', async () => {
  const ask = await signIn('13800000002')
  const pull = async () =>
    (await ask<string[]>('AppMsgPullLogs/GetMyNoStatusList', {})).map(
      (text) => (JSON.parse(text) as { PullID: string }).PullID,
    )
  const [first, ...others] = await pull()
  expect(await pull()).toEqual([first, ...others])
  await ask('AppMsgPullLogs/BatchUpdateAppReturnStatus', [first, 'unknown'])
  expect(await pull()).toEqual(others)
})

it('an announcement that one user has read stays unread for the others', async () => {
  const [engineer, supervisor] = await Promise.all([signIn('13800000001'), signIn('13800000002')])
  type Announcements = { AnnouncementID: string; ProjectID: string }[]
  const { Items } = await engineer<{ Items: Announcements }>('Announcement/GetPageList', { HaveRead: true })
  const { AnnouncementID, ProjectID } = Items[0]!
  const unread = async (ask: typeof engineer) =>
    (await ask<Announcements>('Announcement/GetMyUnReadAnnouncement', { ProjectID })).map((each) => each.AnnouncementID)
  await engineer('Announcement/SetRead', AnnouncementID)
  expect(await unread(engineer)).not.toContain(AnnouncementID)
  expect(await unread(supervisor)).toContain(AnnouncementID)
})

it('a photo task belongs to the phone that opened it, until its photos have arrived or another task replaces it', async () => {
  const [phone, other] = await Promise.all([signIn('13800000001'), signIn('13800000002')])
  const open = async (earlier: string | null) =>
    (await post('MORV.Api.Admin/AppUploadFileTask/Create', { PostContent: earlier })).PostContent as string
  const report = (ask: typeof phone, AUFTID: string, Status: number, FileCount?: number) =>
    ask<{ Status: number } | null>('AppUploadFileTask/UpdateStatus', { AUFTID, Status, FileCount })
  const send = (AUFTID: string) =>
    phone<unknown>('AppUploadFile/Create', {
      AUFTID,
      Status: 1,
      FileUrl: 'UploadFiles/photos/crack-1.jpg',
      FileType: '.jpg',
      ObjIndex: 0,
    })

  const first = await open(null)
  expect(await report(phone, 'invented', 2)).toBeNull()
  expect(await report(phone, first, 2)).toMatchObject({ Status: 2 })
  expect(await report(other, first, 2)).toBeNull()
  await report(phone, first, 3, 1)
  // This older status arrives late, and does not replace the newer one.
  expect(await report(phone, first, 2)).toMatchObject({ Status: 3 })
  await send(first)
  expect(await report(phone, first, 3)).toMatchObject({ Status: 3 })
  expect(await report(phone, first, 2)).toMatchObject({ Status: 4 })

  const second = await open(first)
  await report(phone, second, 2)
  await open(second)
  expect(await report(phone, second, 2)).toMatchObject({ Status: 4 })
  expect(await send(second)).toBeNull()
})
