import { shell } from '@shell'
import type { AxiosAdapter } from 'axios'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { projects } from '../../../server/company/records'
import { fillSamples } from '../../../server/samples/fill'
import { Store } from '../../../server/store/store'
import { checkProblems, problemTrackings } from '../../../server/work/checkProblems'
import { type MemoryDatabase, memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { MemoryServer } from '../../../tests/support/memoryServer'
import type { UserRecord } from '@/app/permissions'
import { http, installRequestLayer, post, refusalOf } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { lastSeenEventId } from '@/sync/seen'
import {
  CheckProblemService,
  eventOfProblemStep,
  type LocalProblem,
  type LocalProblemStep,
  ProblemRecordService,
  ProblemTrackingService,
  PROBLEM_STEP,
  type ProblemStepKind,
} from '.'
import { storeProblems } from './copies'

const store = new Store()
await fillSamples(store)
const server = new MemoryServer(store)
installRequestLayer({ returnToLogin: () => Promise.resolve() })
const project = store.table(projects).where({ ProName: '滨江澜庭' })[0]!

interface Phone {
  user: UserRecord
  /** Makes this phone the one that the test uses from now on. */
  take(): Promise<unknown>
}

async function phoneOf(UserName: string): Promise<Phone> {
  const database: MemoryDatabase = await memoryDatabase()
  const { Msg, PostContent } = await post<UserRecord>('login', { PostContent: { UserName, Password: 'site2026' } })
  return {
    user: PostContent,
    take() {
      // Users take turns: their steps never have the same time.
      vi.setSystemTime(Date.now() + 1000)
      memoryPhone.reset()
      memoryPhone.storage.set('UserToken', JSON.stringify(Msg))
      Object.assign(shell, { database })
      return DBUtils.openDatabase('zelmora', '')
    },
  }
}

let engineer: Phone
let builder: Phone
let number = 0

const photo = () => ({ source: `_doc/photo${++number}.jpg` })

const newProblem = (): LocalProblem => ({
  saveLocalTime: `problem ${++number}`,
  ProID: project.ProID,
  ProblemType: 1,
  Status: 1,
  CreateTime: 0,
  ProblemDescription: `裂缝 ${number}`,
  RectificationID: builder.user.ID,
  RectificationOrgID: builder.user.OrgModel.id,
  RetestID: engineer.user.ID,
  RetestOrgID: engineer.user.OrgModel.id,
  pics: [photo()],
})

const newStep = (CheckProblemID: string, ProblemTrackingType: ProblemStepKind, Content = '好'): LocalProblemStep => ({
  saveLocalTime: `step ${++number}`,
  CheckProblemID,
  ProblemTrackingType,
  Content,
  pics: [photo()],
})

const problemsNamed = (ProblemDescription?: string) => store.table(checkProblems).where({ ProblemDescription })

async function registered(): Promise<string> {
  await engineer.take()
  const problem = newProblem()
  await CheckProblemService.CreateBatchProblem(problem)
  return problemsNamed(problem.ProblemDescription)[0]!.CheckProblemID
}

const stepsOf = (CheckProblemID: string) =>
  store
    .table(problemTrackings)
    .where({ CheckProblemID })
    .map(({ ProblemTrackingType }) => ProblemTrackingType)

const statusOnPhone = async (CheckProblemID: string) =>
  (await ProblemRecordService.readStoredRecord(CheckProblemID))?.problem.Status

beforeEach(async () => {
  server.cut = null
  Expansion.AliOSS.open = false
  shell.files.read = () => Promise.resolve(new Blob(['x']))
  const text = JSON.stringify({ State: 1, PostContent: [{ Address: 'a.jpg', FileType: '.jpg', FileName: 'a.jpg' }] })
  shell.transfers.send = () => Promise.resolve({ status: 200, text, header: () => null })
  engineer = await phoneOf('13800000001')
  builder = await phoneOf('13800000003')
})
afterEach(() => void vi.useRealTimers())

/** Loses the response to the next request, after the server has performed it. */
const loseAnswer = () => {
  server.cut = { request: server.requests + 1, after: true }
}

it('a problem that is sent again after a lost response is stored once, and its draft is deleted', async () => {
  await engineer.take()
  const problem = newProblem()
  await CheckProblemService.updateInsert(problem)
  loseAnswer()
  await expect(CheckProblemService.CreateBatchProblem(problem)).rejects.toThrow('cut')
  expect(await CheckProblemService.countDailyDrafts()).toBe(1)
  await CheckProblemService.CreateBatchProblem(problem)
  expect(problemsNamed(problem.ProblemDescription)).toHaveLength(1)
  expect(await CheckProblemService.countDailyDrafts()).toBe(0)
})

it("a problem is sent even if its draft can't be deleted, and the next upload deletes the draft", async () => {
  await engineer.take()
  const problem = newProblem()
  await CheckProblemService.updateInsert(problem)
  const failing = vi.spyOn(DBUtils, 'deleteStored').mockRejectedValueOnce(new Error('disk full'))
  await CheckProblemService.CreateBatchProblem(problem)
  failing.mockRestore()
  expect(await CheckProblemService.countDailyDrafts()).toBe(1)
  await CheckProblemService.UploadCheckProblem()
  expect(await CheckProblemService.countDailyDrafts()).toBe(0)
})

it('a photo with a watermark is sent first, wherever it stands in the form', async () => {
  await engineer.take()
  const stamped = { ...photo(), foreground: '_doc/stamp.png', thumb: '_doc/thumb.jpg' }
  const uploads: string[] = []
  const answer = shell.transfers.send
  shell.transfers.send = (task) => {
    uploads.push(/File\/(\w+)\?/.exec(task.address)![1]!)
    return answer(task)
  }
  await CheckProblemService.CreateBatchProblem({ ...newProblem(), pics: [photo(), stamped] })
  expect(uploads).toEqual(['UploadAndMergeImg', 'Upload'])
})

it('a reply without a network changes the status at once, and the synchronisation sends it only once', async () => {
  const id = await registered()
  await builder.take()
  await CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] })
  await ProblemTrackingService.saveLocalTracking(newStep(id, PROBLEM_STEP.REPLY))
  expect(await statusOnPhone(id)).toBe(2)
  await CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] })
  expect(await statusOnPhone(id)).toBe(2)
  loseAnswer()
  await expect(ProblemTrackingService.uploadProblemTracking()).rejects.toThrow('好（cut）')
  await ProblemTrackingService.uploadProblemTracking()
  expect(stepsOf(id)).toEqual([PROBLEM_STEP.REGISTER, PROBLEM_STEP.REPLY])
  expect(await ProblemTrackingService.unsentSteps(id)).toEqual([])
})

it('a download that was requested before a reply does not show the problem as open again', async () => {
  const [id, other] = [await registered(), await registered()]
  await builder.take()
  const synchronise = () =>
    CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] })
  const { adapter } = http.defaults
  http.defaults.adapter = async (config) => {
    http.defaults.adapter = adapter
    const answer = await (adapter as AxiosAdapter)(config)
    await new Promise((resolve) => setTimeout(resolve, 2))
    await ProblemTrackingService.submitTracking(newStep(id, PROBLEM_STEP.REPLY))
    return answer
  }
  await synchronise()
  expect([await statusOnPhone(id), await statusOnPhone(other)]).toEqual([undefined, 1])
  await synchronise()
  expect(await statusOnPhone(id)).toBe(2)
})

it.each([[[null]], [{ a: 1 }]])(
  'a problem with the invalid photo list %j does not stop the download of other problems',
  async (images) => {
    const [odd, good] = [await registered(), await registered()]
    store.change(() => store.table(checkProblems).update(odd, { images: images as never }))
    onTestFinished(() => store.change(() => store.table(checkProblems).remove(odd)))
    await builder.take()
    await CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] })
    expect(await statusOnPhone(good)).toBe(1)
  },
)

it('an open problem stays on the phone when the server sends its status as text', async () => {
  const id = await registered()
  await builder.take()
  await CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] })
  const { adapter } = http.defaults
  onTestFinished(() => {
    http.defaults.adapter = adapter
  })
  http.defaults.adapter = async (config) => {
    const answer = await (adapter as AxiosAdapter)(config)
    return { ...answer, data: String(answer.data).replaceAll(/"Status":(\d+)/g, '"Status":"$1"') }
  }
  await ProblemRecordService.GetSingleCheckProblem(id)
  expect(await statusOnPhone(id)).toBe(1)
})

it('a reply to a problem that another user has voided is refused with his name, and kept until its author deletes it', async () => {
  const id = await registered()
  await builder.take()
  await CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] })
  const late = newStep(id, PROBLEM_STEP.REPLY, '已修补')
  await ProblemTrackingService.saveLocalTracking(late)
  await engineer.take()
  await ProblemTrackingService.submitTracking(newStep(id, PROBLEM_STEP.VOID))
  await builder.take()
  await expect(ProblemTrackingService.uploadProblemTracking()).rejects.toThrow(/已修补（“裂缝.*”：周敏已于.*作废问题）/)
  expect(await statusOnPhone(id)).toBe(1)
  const [refused, ...others] = await ProblemTrackingService.unsentSteps(id)
  expect(refused).toMatchObject({ ...late, refusal: expect.stringContaining('周敏') as string })
  expect(others).toEqual([])
  await ProblemTrackingService.uploadProblemTracking()
  await ProblemTrackingService.deleteRefusedStep(refused!)
  expect(await ProblemTrackingService.unsentSteps(id)).toEqual([])
  expect(stepsOf(id)).toEqual([PROBLEM_STEP.REGISTER, PROBLEM_STEP.VOID])
})

it("a step sent at once doesn't overtake waiting steps; a refused step fails with the server's reason", async () => {
  const id = await registered()
  await builder.take()
  await ProblemTrackingService.saveLocalTracking(newStep(id, PROBLEM_STEP.COMMUNICATE))
  await ProblemTrackingService.submitTracking(newStep(id, PROBLEM_STEP.REPLY))
  await ProblemTrackingService.saveLocalTracking(newStep(id, PROBLEM_STEP.COMMUNICATE))
  await ProblemTrackingService.submitOnline(newStep(id, PROBLEM_STEP.COMMUNICATE, '最后'))
  expect(stepsOf(id)).toEqual([
    PROBLEM_STEP.REGISTER,
    PROBLEM_STEP.COMMUNICATE,
    PROBLEM_STEP.REPLY,
    PROBLEM_STEP.COMMUNICATE,
    PROBLEM_STEP.COMMUNICATE,
  ])
  const refusal = (kind: ProblemStepKind) =>
    ProblemTrackingService.submitTracking(newStep(id, kind)).then(
      () => null,
      (error: unknown) => refusalOf(error),
    )
  expect(await refusal(PROBLEM_STEP.REPLY)).toMatchObject({
    State: 8,
    Msg: expect.stringContaining('高建军') as string,
  })
  expect(await refusal(PROBLEM_STEP.AGREE)).toMatchObject({ State: 2 })
})

it("reading a record from the server updates the phone's copy, and deletes it when the problem is finished", async () => {
  const id = await registered()
  await builder.take()
  await CheckProblemService.SynchronizeAuthCheckProblemList({ CheckBatchGuidList: ['CheckBatchGuidList'] })
  await ProblemTrackingService.submitOnline(newStep(id, PROBLEM_STEP.REPLY))
  await ProblemRecordService.GetSingleCheckProblem(id)
  expect(await statusOnPhone(id)).toBe(2)
  await engineer.take()
  await ProblemTrackingService.submitOnline(newStep(id, PROBLEM_STEP.AGREE))
  await builder.take()
  await ProblemRecordService.GetSingleCheckProblem(id)
  expect(await ProblemRecordService.readStoredRecord(id)).toBeNull()
})

const seenNow = async (id: string) =>
  lastSeenEventId((await ProblemRecordService.GetSingleCheckProblem(id)).steps.map((step) => eventOfProblemStep(step)))

it('an approval fails when its author has not seen the newest reply, sent at once or from the queue', async () => {
  const id = await registered()
  const take = async (phone: Phone, kind: ProblemStepKind, seen?: string) => {
    await phone.take()
    return ProblemTrackingService.submitTracking({ ...newStep(id, kind), seen })
  }
  await take(builder, PROBLEM_STEP.REPLY)
  await engineer.take()
  const agreement = { ...newStep(id, PROBLEM_STEP.AGREE, '可以'), seen: await seenNow(id) }
  await take(engineer, PROBLEM_STEP.DISAGREE, agreement.seen)
  await take(builder, PROBLEM_STEP.REPLY, await seenNow(id))
  await engineer.take()
  await expect(ProblemTrackingService.submitTracking(agreement)).rejects.toThrow(/高建军已于.*整改回复/)
  await expect(ProblemTrackingService.submitOnline(agreement)).rejects.toThrow(/高建军已于.*整改回复/)
  await ProblemTrackingService.saveLocalTracking(agreement)
  await expect(ProblemTrackingService.uploadProblemTracking()).rejects.toThrow(/可以（高建军已于.*整改回复/)
  expect(await ProblemTrackingService.unsentSteps(id)).toMatchObject([
    { Content: '可以', pics: agreement.pics, refusal: expect.stringContaining('整改回复') as string },
  ])
  const seen = await seenNow(id)
  await take(builder, PROBLEM_STEP.COMMUNICATE)
  await take(engineer, PROBLEM_STEP.AGREE, seen)
  expect(stepsOf(id).at(-1)).toBe(PROBLEM_STEP.AGREE)
})

it('a transfer and a new deadline fail when their author has not seen the newest step', async () => {
  const id = await registered()
  const seen = await seenNow(id)
  const change = { saveLocalTime: 'change', CheckProblemID: id, Content: '', seen }
  await builder.take()
  await ProblemTrackingService.submitTracking(newStep(id, PROBLEM_STEP.REPLY))
  await engineer.take()
  const postpone = (lastSeen: string) =>
    ProblemRecordService.CheckProblemUpdateCheckProblemRectificationDate({
      ...change,
      seen: lastSeen,
      RectificationDate: '2099/01/01 23:59:59',
    })
  await expect(postpone(seen)).rejects.toThrow(/高建军已于.*整改回复/)
  const people = {
    ContractorsID: '',
    ContractorsName: '',
    RectificationID: builder.user.ID,
    RectificationName: '高建军',
    RectificationOrgID: 'firm',
  }
  const transfer = (lastSeen: string) =>
    ProblemRecordService.CheckProblemTransferCheckProblem({ ...change, ...people, seen: lastSeen })
  // A rectified problem can't be transferred, even by a user who has seen the reply.
  await expect(transfer(await seenNow(id))).rejects.toMatchObject({
    data: { State: 8, Msg: expect.stringMatching(/高建军已于.*整改回复/) as string },
  })
  await ProblemTrackingService.submitTracking(newStep(id, PROBLEM_STEP.DISAGREE))
  await builder.take()
  await expect(transfer(seen)).rejects.toThrow(/周敏已于.*不同意销项/)
  await engineer.take()
  await postpone(await seenNow(id))
  expect(stepsOf(id)).toEqual([
    PROBLEM_STEP.REGISTER,
    PROBLEM_STEP.REPLY,
    PROBLEM_STEP.DISAGREE,
    PROBLEM_STEP.CHANGE_DEADLINE,
  ])
})

it("without a network a record shows the phone's copies of its pictures", async () => {
  await engineer.take()
  const step = { ProblemTrackingID: 's', CheckProblemID: 'p', CreateTime: '2026-03-01 10:00:00' }
  const pictures = [{ FileUrl: 'kept.jpg' }, { FileUrl: 'other.jpg' }]
  await storeProblems([
    {
      CheckProblemModel: { CheckProblemID: 'p', Status: 1 },
      ProblemTrackingList: [{ ProblemTrackingModel: step, ProblemTrackingImgList: pictures }],
    },
  ] as never)
  await NativeUtil.saveImageSource('_doc/copy.jpg', 'kept.jpg')
  const { steps } = (await ProblemRecordService.readStoredRecord('p'))!
  expect(steps[0]!.imgs.map(({ FileUrl }) => FileUrl)).toEqual([
    expect.stringMatching(/copy\.jpg$/),
    expect.stringMatching(/^http.*other\.jpg$/),
  ])
})
