import type { AxiosAdapter } from 'axios'
import { shell } from '@shell'
import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { houseProblems, houseProblemTrackings } from '../../../server/work/houseProblems'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { MemoryServer } from '../../../tests/support/memoryServer'
import { CONTRACTOR, SampleCompany } from '../../../tests/support/sampleCompany'
import { signedInUser } from '@/app/permissions'
import { http, installRequestLayer, post } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { MAX_TEXT_LENGTH } from '@/config/limits'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import type { UnsentRecordsError } from '@/sync/queue'
import { lastSeenEventId } from '@/sync/seen'
import {
  countOwnHouseProblems,
  downloadHousePictures,
  downloadHouseProblem,
  HomeCheckProblemGetSingle,
  HomeCheckProblemMyCompleteProblems,
  HOUSE_PROBLEM_RANGE,
  HOUSE_PROBLEM_STATUS,
  eventOfHouseStep,
  type HomeTrackingEntry,
  readHousePictureAddresses,
  houseProblemConditionForBuildings,
  houseProblemConditionForRooms,
  saveLocalTracking,
  storedHouseProblemIds,
  storedHouseProblems,
  storedHouseRecord,
  submitTracking,
  SynchronizeAuthHomeCheckProblemList,
  readUnsentHouseSteps,
  uploadCustomerProblemsTracking,
} from '.'

let company: SampleCompany
let server: MemoryServer
let ProID: string
const COLLEAGUE = '13900000029'

beforeAll(async () => {
  company = await SampleCompany.create()
  ProID = company.project.ProID
  server = new MemoryServer(company.store)
  shell.transfers.send = server.takeFile
  shell.files.read = () => Promise.resolve(new Blob(['photo']))
  shell.media.composePictures = (_layers, versions) =>
    Promise.resolve(versions.map(({ path }) => ({ path, width: 9, height: 9, size: 9 })))
  Expansion.AliOSS.open = false
  installRequestLayer({ returnToLogin: vi.fn() })
})

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const { Msg, PostContent } = await post<{ UserInfo?: object }>('login', {
    PostContent: { UserName: CONTRACTOR, Password: 'site2026' },
  })
  memoryPhone.storage.set('UserToken', JSON.stringify(Msg))
  memoryPhone.storage.set('UserInfo', JSON.stringify(PostContent))
  await SynchronizeAuthHomeCheckProblemList({ customer_problem: [ProID] })
})

const idOf = (text: string) =>
  company.store.table(houseProblems).where({ ProID, ProblemDescription: text })[0]!.HomeCheckProblemID
const statusOf = async (text: string) => (await storedHouseRecord(idOf(text))).problem?.Status
const sentTo = (text: string, Content: string) =>
  company.store.table(houseProblemTrackings).where({ CheckProblemID: idOf(text), Content })
const entry = (text: string, kind: number, more: Partial<HomeTrackingEntry> = {}): HomeTrackingEntry => ({
  saveLocalTime: `${text} ${kind}`,
  CheckProblemID: idOf(text),
  Content: `${text}：已处理`,
  pics: [],
  HomeProblemTrackingType: String(kind),
  onLine: false,
  ...more,
})

/** Opens the problem again on the server, and downloads it. */
async function reopened(text: string) {
  const id = idOf(text)
  company.store.change(() => company.store.table(houseProblems).update(id, { Status: HOUSE_PROBLEM_STATUS.OPEN }))
  await downloadHouseProblem(id)
  return id
}

it('a reply without a network changes the status at once, and is sent only once, with the full address of its photo', async () => {
  await saveLocalTracking(entry('主卧窗台渗水', 3, { pics: ['_doc/photos/1.jpg'] }))
  expect([await statusOf('主卧窗台渗水'), (await readUnsentHouseSteps(idOf('主卧窗台渗水'))).length]).toEqual([2, 1])
  // A download before the upload must not show the problem as open again.
  await SynchronizeAuthHomeCheckProblemList({ customer_problem: [ProID], UpdateTime: '2020/01/01 00:00:00' })
  expect(await statusOf('主卧窗台渗水')).toBe(2)
  const online = () => HomeCheckProblemGetSingle(idOf('主卧窗台渗水'))
  expect(await online()).toMatchObject({ problem: { Status: 2 }, unsent: [{ Content: '主卧窗台渗水：已处理' }] })
  const progress = vi.fn()
  await uploadCustomerProblemsTracking(progress)
  expect(progress).toHaveBeenLastCalledWith(100)
  const [sent, ...more] = sentTo('主卧窗台渗水', '主卧窗台渗水：已处理')
  expect([sent!.Pics, more]).toEqual([expect.stringMatching(/^http.*\.jpg$/), []])
  const { trackings, unsent } = await storedHouseRecord(idOf('主卧窗台渗水'))
  expect([trackings.at(-1)!.Pics, unsent]).toEqual([sent!.Pics, []])
  expect(await online()).toMatchObject({ problem: { Status: 2 }, unsent: [] })
})

it('a reply after that of another user is kept with the reason; after any other refusal a step goes on waiting', async () => {
  const [late, refused] = [
    entry('客厅墙面开裂', 3),
    entry('入户门关闭不严', 7, { Content: '长'.repeat(MAX_TEXT_LENGTH + 1) }),
  ]
  await saveLocalTracking(late)
  await saveLocalTracking(refused)
  await company.sender('HomeCheckProblem')(COLLEAGUE, 'PendingRetest', {
    HomeProblemTrackingModel: { CheckProblemID: late.CheckProblemID },
  })
  const failure = await uploadCustomerProblemsTracking().catch((error: unknown) => error)
  expect((failure as UnsentRecordsError).records.map(({ reason }) => reason)).toEqual([
    expect.stringContaining('朱丽华已于'),
    expect.stringContaining('文字太长'),
  ])
  expect(await readUnsentHouseSteps(late.CheckProblemID)).toMatchObject([
    { Content: late.Content, refusal: expect.stringContaining('朱丽华') as string },
  ])
  expect(await readUnsentHouseSteps(refused.CheckProblemID)).toEqual([refused])
})

it('a step is not sent when the server refuses its photo', async () => {
  shell.transfers.send = () =>
    Promise.resolve({ status: 200, text: '{"State":3,"Msg":"文件太大"}', header: () => null })
  onTestFinished(() => {
    shell.transfers.send = server.takeFile
  })
  const refused = entry('客厅墙面开裂', 3, { Content: '已修补', pics: ['_doc/photos/2.jpg'] })
  await expect(submitTracking(refused)).rejects.toThrow('上传图片失败')
  expect(sentTo('客厅墙面开裂', '已修补')).toEqual([])
})

it("reading a record from the server, and a step taken there, don't change the phone's copies", async () => {
  const stored = await DBUtils.sql.select('t_customer_tracking')
  expect(await submitTracking(entry('阳台地砖空鼓', 3, { onLine: true }))).toMatchObject({
    HomeProblemTrackingModel: { HomeProblemTrackingType: 3 },
  })
  expect(await submitTracking(entry('阳台地砖空鼓', 5))).toBeUndefined()
  expect(await HomeCheckProblemGetSingle(idOf('阳台地砖空鼓'))).toMatchObject({ problem: { Status: 2 } })
  expect([await statusOf('阳台地砖空鼓'), await DBUtils.sql.select('t_customer_tracking')]).toEqual([1, stored])
  const done = await HomeCheckProblemMyCompleteProblems({ customer_problem_delete: [ProID] })
  expect(done.length).toBeGreaterThan(0)
})

it('finished problems that could not be deleted from the phone are deleted the next time', async () => {
  const finished = async () => (await HomeCheckProblemMyCompleteProblems({ customer_problem_delete: [ProID] })).length
  vi.spyOn(DBUtils.sql, 'delete').mockRejectedValueOnce(new Error('full'))
  const first = await finished()
  expect([first > 0, await finished(), await finished()]).toEqual([true, first, 0])
})

it('a reply whose response was lost appears on the phone once its problem is downloaded again', async () => {
  server.cut = { request: server.requests + 1, after: true }
  await expect(submitTracking(entry('入户门关闭不严', 3))).rejects.toThrow()
  server.cut = null
  expect(await statusOf('入户门关闭不严')).toBe(1)
  await downloadHouseProblem(idOf('入户门关闭不严'))
  const { problem, trackings } = await storedHouseRecord(idOf('入户门关闭不严'))
  expect([problem!.Status, trackings.at(-1)!.Content]).toEqual([2, '入户门关闭不严：已处理'])
})

it('problems on the phone are found by the id or name of their building, and by a text without wildcards', async () => {
  const rows = (count: number) =>
    Array.from({ length: count }, (_, number) => ({
      HomeCheckProblemID: `p${number}`,
      ProID: 'p',
      Status: 1,
      BuildingID: number % 2 ? 'b1' : null,
      BuildingName: number % 2 ? '旧名' : '1#楼',
      ProblemDescription: number ? '开裂' : '渗水100%',
      ProblemSupplement: { 1: '长约1.2米', 2: '12' }[number] ?? null,
      CheckItemName: null,
      RectificationID: number ? 'other' : 'me',
      CreateTime: `${number % 2 ? '2026-12-01T' : '2026/12/01 '}00:00:${10 + number}`,
    }))
  await DBUtils.tableHandle(rows(25), 't_customer_problem', 'HomeCheckProblemID')
  const filter = { ProID: 'p', building: { BuildingID: 'b1', BuildingName: '1#楼' } }
  const page = (search: string) => storedHouseProblems({ ...filter, search }, { PageNumber: 1, PageSize: 10 })
  const { Items, TotalItems } = await page('')
  expect([Items.length, Items[1]!.HomeCheckProblemID, TotalItems]).toEqual([10, 'p23', 25])
  expect(await storedHouseProblemIds(filter)).toHaveLength(25)
  for (const [search, count] of [
    ['100%', 1],
    ['开裂 长约', 1],
    ['开裂 12', 1],
    ['_', 0],
    ['object', 0],
  ] as const)
    expect((await page(search)).TotalItems, search).toBe(count)
  expect(await storedHouseProblemIds({ ...filter, range: HOUSE_PROBLEM_RANGE.OWN })).toEqual([])
})

it('problems are found when the table lacks columns that the server has left out', async () => {
  await DBUtils.sql.remove('t_customer_problem')
  const row = {
    HomeCheckProblemID: 'p',
    ProID: 'p',
    Status: 1,
    BuildingName: '1#楼',
    ProblemDescription: '渗水',
    ProjectPicUrl: 'plan.png',
  }
  await DBUtils.tableHandle([row], 't_customer_problem', 'HomeCheckProblemID')
  const building = { BuildingID: 'b1', BuildingName: '1#楼' }
  expect(
    (await storedHouseProblems({ ProID: 'p', building, search: '渗' }, { PageNumber: 1, PageSize: 10 })).Items,
  ).toMatchObject([row])
  expect(await readHousePictureAddresses(houseProblemConditionForBuildings('p', [building]))).toEqual(['plan.png'])
})

it('a returned problem has the status "returned" on server and phone, not "rectified"', async () => {
  const id = await reopened('客厅墙面开裂')
  await submitTracking(entry('客厅墙面开裂', 7, { Content: '不属于我单位' }))
  expect(company.store.table(houseProblems).get(id)!.Status).toBe(HOUSE_PROBLEM_STATUS.RETURNED)
  expect(await statusOf('客厅墙面开裂')).toBe(HOUSE_PROBLEM_STATUS.RETURNED)
})

it('a reply fails when its author has not seen the newest step of customer service', async () => {
  const id = await reopened('客厅墙面开裂')
  const seen = lastSeenEventId((await storedHouseRecord(id)).trackings.map(eventOfHouseStep))
  const refusal = { HomeProblemTrackingID: 'refusal', CheckProblemID: id, HomeProblemTrackingType: 5 }
  company.store.change(() =>
    company.store
      .table(houseProblemTrackings)
      .put({ ...refusal, CreaterName: '客服', CreateTime: '2036/03/02 10:00:00' }),
  )
  const late = entry('客厅墙面开裂', 3, { Content: '已补缝', saveLocalTime: 'late', seen })
  await expect(submitTracking(late)).rejects.toThrow('客服已于03-02 10:00不同意销项')
  expect(sentTo('客厅墙面开裂', '已补缝')).toEqual([])
})

it('a download that was requested before a reply does not show the problem as open again', async () => {
  const id = await reopened('客厅墙面开裂')
  const adapter = http.defaults.adapter as AxiosAdapter
  http.defaults.adapter = async (config) => {
    const answer = await adapter(config)
    http.defaults.adapter = adapter
    await submitTracking(entry('客厅墙面开裂', 3, { Content: '已粉刷', saveLocalTime: 'meanwhile' }))
    return answer
  }
  await SynchronizeAuthHomeCheckProblemList({ customer_problem: [ProID], UpdateTime: '2020/01/01 00:00:00' })
  expect(await storedHouseProblemIds({ ProID })).not.toContain(id)
})

it('all plans and photos of the chosen rooms are downloaded, and those still missing are counted', async () => {
  const rows = [
    ['p', '1#楼', '101'],
    ['p', '1#楼', '201'],
    ['p', '2#楼', '101'],
    ['p', '2#楼', '201'],
    ['other', '1#楼', '101'],
  ].map(([ProID, BuildingName, RoomName], number) => ({
    HomeCheckProblemID: `p${number}`,
    ProID,
    Status: 1,
    BuildingName,
    RoomName,
    ProjectPicUrl: `${number}.png`,
  }))
  await DBUtils.tableHandle(rows, 't_customer_problem', 'HomeCheckProblemID')
  const said = rows.map(({ HomeCheckProblemID: CheckProblemID }, number) => ({
    HomeProblemTrackingID: `t${number}`,
    CheckProblemID,
    Pics: `${number}a.jpg,${number}b.jpg`,
  }))
  await DBUtils.tableHandle(said, 't_customer_tracking', 'HomeProblemTrackingID')
  const rooms = [
    { BuildingName: '1#楼', RoomName: '101' },
    { BuildingName: '2#楼', RoomName: '201' },
  ]
  const pictures = await readHousePictureAddresses(houseProblemConditionForRooms('p', rooms))
  expect(pictures.sort()).toEqual(['0.png', '0a.jpg', '0b.jpg', '3.png', '3a.jpg', '3b.jpg'])
  vi.spyOn(NativeUtil, 'downloadImg').mockResolvedValue(undefined as never)
  expect(await downloadHousePictures([...pictures, '0.png', ''], vi.fn())).toBe(6)
})

it('a list can be limited to problems that wait for the user himself, or for his firm', async () => {
  const { ID, OrgModel } = signedInUser()!
  const rows = [
    ['own', ID, OrgModel.id],
    ["colleague's", 'colleague', OrgModel.id],
    ["stranger's", 'stranger', 'other'],
  ].map(([HomeCheckProblemID, RectificationID, RectificationOrgID]) => ({
    HomeCheckProblemID,
    RectificationID,
    RectificationOrgID,
    ProID: 'p',
    Status: HOUSE_PROBLEM_STATUS.OPEN,
  }))
  await DBUtils.tableHandle(rows, 't_customer_problem', 'HomeCheckProblemID')
  const idsOf = async (range: number) => (await storedHouseProblemIds({ ProID: 'p', range })).sort()
  expect(await idsOf(HOUSE_PROBLEM_RANGE.OWN)).toEqual(['own'])
  expect(await idsOf(HOUSE_PROBLEM_RANGE.ORGANISATION)).toEqual(["colleague's", 'own'])
  expect(await countOwnHouseProblems('p')).toBe(1)
})

it('a waiting reply does not hide that the problem has been closed meanwhile', async () => {
  const id = await reopened('客厅墙面开裂')
  await saveLocalTracking(entry('客厅墙面开裂', 3))
  company.store.change(() => company.store.table(houseProblems).update(id, { Status: HOUSE_PROBLEM_STATUS.DONE }))
  expect(await HomeCheckProblemGetSingle(id)).toMatchObject({ problem: { Status: HOUSE_PROBLEM_STATUS.DONE } })
})
