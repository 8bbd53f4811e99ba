import { randomUUID } from 'node:crypto'
import { beforeEach, expect, it, vi } from 'vitest'
import type { Call } from '../action'
import { addSampleCompany } from '../company/company'
import { accounts, contractors, memberships, projects } from '../company/records'
import { startSignIn } from '../company/signIns'
import * as controller from '../controllers/Admin/CheckProblem'
import { GetSingle as getBatch } from '../controllers/Admin/InspectionBatch'
import { FileStore } from '../objectStorage/files'
import { Store } from '../store/store'
import { HOUR, timeWithSlashes } from '../times'
import { checkProblems, problemTrackings } from './checkProblems'
import { type InspectionBatch, inspectionBatches } from './specialInspection'
import { sentMessages, TaskStatus, userTasks } from './tasks'

type ActionName = Exclude<keyof typeof controller, 'right'>

let store: Store
let ProID: string

/**
 * Signs in as this person. Returns a function that calls an action of the controller. The last parameter is the request's
 * `saveLocalTime`.
 */
function signIn(Mobile: string) {
  const [account] = store.table(accounts).where({ Mobile })
  const [place] = store.table(memberships).where({ AccountID: account!.ID })
  const { token } = store.change(() => startSignIn(store, place!, '', 100 * HOUR))
  return (action: ActionName, content: unknown, resendKey: string = randomUUID()) => {
    const call = { content, resendKey, store, token, files: new FileStore(), page: { number: 1, size: 10 } } as Call
    return store.change(() => controller[action].run(call))
  }
}

const phone = (ask: ReturnType<typeof signIn>) => ({
  news: (UpdateTime: string | null) =>
    ask('SynchronizeAuthCheckProblemList', { UpdateTime }) as { CheckProblemModel: { ProblemDescription: string } }[],
  done: (UpdateTime: string | null) => ask('SynchronizeMyCompleteCheckProblemList', { UpdateTime }) as object[],
})

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-02T12:00:00+08:00'), toFake: ['Date'] })
  store = new Store()
  store.changeAt(Date.now() - 48 * HOUR, () => addSampleCompany(store))
  ProID = projectNamed('山语江湾')
})

const projectNamed = (ProName: string) => store.table(projects).where({ ProName })[0]!.ProID

it('a problem that is sent again under its key is stored once, with its changes', () => {
  const engineer = signIn('13800000001')
  const ProID = projectNamed('滨江澜庭')
  const send = (ProblemDescription: string) =>
    engineer('BatchCreate', [{ CheckProblemModel: { ProID, ProblemDescription }, ImgFileList: [] }], 'k')
  expect(send('裂缝')).toEqual(send('裂缝，长 2 m'))
  expect(
    store
      .table(checkProblems)
      .all()
      .map(({ ProblemDescription }) => ProblemDescription),
  ).toEqual(['裂缝，长 2 m'])
  const other = signIn('13800000006')
  other('BatchCreate', [{ CheckProblemModel: { ProID } }], 'k')
  expect(store.table(checkProblems).all()).toHaveLength(2)
})

it('a new problem takes no fields that only the server may set, in whatever spelling', () => {
  const [id] = signIn(engineerNumber)('BatchCreate', [
    {
      CheckProblemModel: {
        ProID: projectNamed('滨江澜庭'),
        ProblemDescription: '裂缝',
        checkproblemid: 'x',
        createrName: '甲',
        UpdateName: '甲',
        Status: 9,
      },
    },
  ]) as string[]
  const problem = store.table(checkProblems).get(id!)!
  expect(problem).toMatchObject({ ProblemDescription: '裂缝', Status: 1 })
  expect(Object.keys(problem).filter((name) => /^(checkproblemid|creatername|updatename)$/i.test(name))).toEqual([
    'CreaterName',
    'CheckProblemID',
  ])
})

it('a step that is sent again under its key is stored once, with its changes', () => {
  const CheckProblemID = register()
  const say = (Content: string) =>
    signIn(builderNumber)('Communication', { ProblemTrackingModel: { CheckProblemID, Content } }, 'k')
  const postpone = (RectificationDate: string) =>
    signIn(engineerNumber)('UpdateCheckProblemRectificationDate', { CheckProblemID, RectificationDate }, 'k')
  say('明天')
  say('后天')
  postpone('2026/03/09 23:59:59')
  postpone('2026/03/10 23:59:59')
  expect(
    store
      .table(problemTrackings)
      .where({ CheckProblemID })
      .slice(1)
      .map(({ Content }) => Content),
  ).toEqual(['后天', expect.stringContaining('10')])
  signIn(builderNumber)('Communication', { ProblemTrackingModel: { CheckProblemID, Content: '够了' } })
  postpone('2026/03/10 23:59:59')
  // Another user's step has followed, so the deadline can't be corrected any more.
  expect(() => postpone('2026/03/11 23:59:59')).toThrow()
  expect(store.table(checkProblems).get(CheckProblemID)!.RectificationDate).toBe('2026/03/10 23:59:59')
})

it('a firm gets the older problems of a project when it joins, and loses them when it leaves', () => {
  const ask = signIn('13800000003')
  const [account] = store.table(accounts).where({ Mobile: '13800000003' })
  const { OrgID } = store.table(memberships).where({ AccountID: account!.ID })[0]!
  store.changeAt(Date.now() - 24 * HOUR, () =>
    store.table(checkProblems).put({
      CheckProblemID: 'old',
      ProID,
      Status: 1,
      CreaterID: '',
      RectificationOrgID: OrgID,
      images: [],
    }),
  )
  const { news, done } = phone(ask)
  expect(news(null)).toEqual([])
  const last = timeWithSlashes()
  vi.setSystemTime(Date.now() + HOUR)
  const place = { ContractorsID: 'c', ContractorsName: '', OrgID, ProID, OrgType: 1 } as const
  store.change(() => store.table(contractors).put(place))
  expect(news(last)).toHaveLength(1)
  const later = timeWithSlashes(Date.now() + 1000)
  expect(news(later)).toEqual([])
  vi.setSystemTime(Date.now() + HOUR)
  store.change(() => store.table(contractors).remove('c'))
  expect(done(later)).toEqual([{ CheckProblemID: 'old' }])
})

const [engineerNumber, supervisorNumber, builderNumber] = ['13800000006', '13800000002', '13800000003']
const accountOf = (Mobile: string) => store.table(accounts).where({ Mobile })[0]!.ID

function register(
  status: { IsDirect?: boolean; ProblemType?: number; CheckBatchID?: string; ProblemDescription?: string } = {},
) {
  const place = projectNamed('滨江澜庭')
  const people = { RectificationID: accountOf(builderNumber), RetestID: accountOf(supervisorNumber) }
  const RectificationDate = '2026/03/01 23:59:59'
  const position = { BuildingName: '3#楼', BuildingUnitName: '2', FloorName: '5', RoomName: '502' }
  const model = { ProID: place, ...position, ProblemDescription: '裂缝', RectificationDate, ...people, ...status }
  const [id] = signIn(engineerNumber)('BatchCreate', [{ CheckProblemModel: model }]) as string[]
  return id!
}

it('each step passes the problem to the next person, and users of the wrong side are refused', () => {
  const CheckProblemID = register()
  const waiting = () =>
    store
      .table(userTasks)
      .where({ BusinessTableID: CheckProblemID, Status: TaskStatus.open })
      .map(({ AccountID }) => store.table(accounts).get(AccountID)!.Mobile)
  const step = (number: string, action: ActionName) =>
    signIn(number)(action, { ProblemTrackingModel: { CheckProblemID, Content: '好', ProblemTrackingType: 4 } })
  expect(waiting()).toEqual([builderNumber])
  expect(() => step(supervisorNumber, 'PendingRetest')).toThrow('您没有此操作的权限')
  step(builderNumber, 'Communication')
  // The second request corrects the first, whose response was lost.
  for (const RectificationDate of ['2026/03/08 23:59:59', '2026/03/09 23:59:59']) {
    signIn(engineerNumber)('UpdateCheckProblemRectificationDate', { CheckProblemID, RectificationDate }, 'deadline')
  }
  expect(waiting()).toEqual([builderNumber])
  // Changing the deadline creates no second to-do, and completes none.
  expect(store.table(userTasks).where({ BusinessTableID: CheckProblemID })).toHaveLength(1)
  const messages = () => store.table(sentMessages).where({ AccountID: accountOf(builderNumber) })
  const told = () => messages().map(({ message }) => message.Title)
  expect(messages()[0]!.message.MsgContent).toBe('3#楼2单元5层502 裂缝')
  expect(told()).toEqual(['您有新的整改问题', '林远：整改期限调整为2026/03/09'])
  step(builderNumber, 'PendingRetest')
  expect(waiting()).toEqual([supervisorNumber])
  step(supervisorNumber, 'NoSalesItems')
  expect(waiting()).toEqual([builderNumber])
  expect(told().at(-1)).toBe('不同意销项')
  step(engineerNumber, 'CloseProblem')
  expect(waiting()).toEqual([])
  expect(() => step(builderNumber, 'PendingRetest')).toThrow('林远已于03/02 12:00关闭问题')
  expect(
    store
      .table(problemTrackings)
      .where({ CheckProblemID })
      .map((row) => row.ProblemTrackingType),
  ).toEqual([1, 2, 11, 3, 5, 7])
})

it('several problems are assigned together, or none if one of them was already assigned', () => {
  const [first, second] = [register({ IsDirect: false, ProblemDescription: '漏水' }), register({ IsDirect: false })]
  const assign = (...CheckProblemIDList: string[]) =>
    signIn(engineerNumber)('AssignCCheckProblem', {
      CheckProblemIDList,
      RectificationName: '高建军',
      RetestName: '陈立群',
    })
  const statuses = () => [first, second].map((id) => store.table(checkProblems).get(id)!.Status)
  assign(first)
  expect(() => assign(second, first)).toThrow(/^“漏水”：林远已于.*重新指派$/)
  expect(statuses()).toEqual([1, 3])
})

it('the person who is liable for a special inspection may assign its problems', () => {
  store.change(() =>
    store.table(inspectionBatches).put({
      InspectionBatchID: 'b',
      ProID: projectNamed('滨江澜庭'),
      PersonLiableID: accountOf(supervisorNumber),
    } as InspectionBatch),
  )
  const assign = (CheckProblemID: string) =>
    signIn(supervisorNumber)('AssignCCheckProblem', { CheckProblemIDList: [CheckProblemID] })
  expect(() => assign(register({ IsDirect: false }))).toThrow('您没有此操作的权限')
  expect(assign(register({ IsDirect: false, ProblemType: 2, CheckBatchID: 'b' }))).toHaveLength(1)
  const { token } = store.change(() => startSignIn(store, store.table(memberships).all()[0]!, '', HOUR))
  expect(getBatch.run({ content: 'b', store, token } as Call)).toMatchObject({
    InspectionBatchModel: { PersonLiableID: accountOf(supervisorNumber) },
  })
})

it.each([
  [{ PendingPersonID: builderNumber }, 1],
  [{ PendingPersonID: supervisorNumber }, 0],
  [{ IsOutDate: true }, 2],
  [{ IsOutDate: false }, 0],
  [{ Status: 3 }, 1],
  [{ RoomID: 'elsewhere' }, 0],
  [{ ProblemLevel: '', Status: null }, 2],
  [{ CreateStartTime: '2026/03/03 00:00:00' }, 0],
  [{ CreateEndTime: '2026/03/02 23:59:59' }, 2],
])('a list with the filter %j contains %i of the two problems', (filter, count) => {
  register()
  register({ IsDirect: false })
  const { PendingPersonID } = filter as { PendingPersonID?: string }
  const content = { ...filter, ...(PendingPersonID && { PendingPersonID: accountOf(PendingPersonID) }) }
  expect(signIn(engineerNumber)('GetAppAuthPage', content)).toMatchObject({ TotalItems: count })
})
