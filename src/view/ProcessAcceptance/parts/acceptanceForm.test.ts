import { shell } from '@shell'
import { AxiosError, type AxiosResponse } from 'axios'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { exposeLoginEndHandlers } from '@/app/loginEnd'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { VOID_ACCEPTANCE_RIGHT } from '@/services/processAcceptance'
import { useAcceptanceActions } from './acceptanceActions'
import { useAcceptanceForm } from './acceptanceForm'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))
vi.mock('@/native/ui', () => ({
  NativeUI: { showWaiting: () => ({ close: () => Promise.resolve() }), showDialog: () => Promise.resolve(1) },
}))
const route = vi.hoisted(() => ({ query: {} }))
vi.mock('vue-router', () => ({ useRoute: () => route }))

const DRAFTS = 't_local_acceptance'
const closed = vi.fn()
let scope = effectScope()
let removed: string[]

const result = (AcceptancePointID: string, photo: string) => ({
  ProcessAcceptancePointModel: { AcceptancePointID, CheckResult: 1, onSelect: true, Directions: '', CreateTime: 5 },
  ProcessAcceptancePointImgList: [{ source: photo, CreateTime: 3 }],
})

beforeEach(async () => {
  memoryPhone.reset()
  route.query = { saveLocalTime: '7' }
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  removed = []
  shell.files.remove = (path) => Promise.resolve(void removed.push(path))
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  EventUtil.setDefaultHandler(EventUtil.ENUMS.BACK_BUTTON, closed.mockClear())
  await DBUtils.saveRecords('t_acceptance_point', 'AcceptancePointID', {
    AcceptancePointID: 'joint',
    ProcessAcceptanceItemID: 'seal',
  })
  await DBUtils.saveRecords('t_photos', 'CreateTime', { CreateTime: 3, source: '_doc/joint.jpg' })
  await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', {
    saveLocalTime: 7,
    ID: '',
    IsPass: null,
    missionStatus: 0,
    ProcessAcceptanceSiteList: [],
    ProcessAcceptanceSiteLog: [],
    ProcessAcceptanceModel: {
      ProcessAcceptanceItemID: 'seal',
      ProjectOrgID: 'group',
      Status: 1,
      AcceptanceAccountStr: 'boss',
      CcAccountStr: '',
    },
    ProcessAcceptancePointList: [result('joint', '_doc/joint.jpg'), result('unknown', '_doc/unknown.jpg')],
  })
  scope = effectScope()
})
afterEach(() => scope.stop())

async function open() {
  const acceptance = scope.run(useAcceptanceForm)!
  await vi.waitUntil(() => acceptance.form.data)
  return { acceptance, ...scope.run(() => useAcceptanceActions(acceptance))! }
}

async function press(text: string) {
  const { actions } = await open()
  await actions.value.find((action) => action.text === text)!.run()
}

it('after an application was sent, its draft and the files of its photos are deleted', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  post.mockResolvedValue({ PostContent: null })
  await press('申请验收')
  expect(post.mock.calls).toMatchObject([
    [
      'PACreate',
      {
        PostContent: {
          ProcessAcceptanceModel: { ImgUrl: 'a.jpg' },
          ProcessAcceptancePointList: [{ ProcessAcceptancePointImgList: [{ FileUrl: 'a.jpg' }] }],
        },
      },
    ],
  ])
  expect([await DBUtils.sql.select(DRAFTS), removed, closed.mock.calls.length]).toEqual([[], ['_doc/joint.jpg'], 1])
})

it('an app that goes to the background right after the sending does not save the deleted draft again', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  post.mockResolvedValue({ PostContent: null })
  const { acceptance, actions } = await open()
  acceptance.enter(acceptance.form.data!.points[0]!, false)
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  shell.files.remove = () => Promise.resolve(void document.dispatchEvent(new Event('visibilitychange')))
  await actions.value.find(({ text }) => text === '申请验收')!.run()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect([closed.mock.calls.length, await DBUtils.sql.select(DRAFTS)]).toEqual([1, []])
})

it('a draft keeps the photos of check points that are missing on the phone', async () => {
  await press('保存草稿')
  const [draft] = await DBUtils.sql.select<{ ProcessAcceptancePointList: ReturnType<typeof result>[] }>(DRAFTS)
  expect(draft!.ProcessAcceptancePointList.map(({ ProcessAcceptancePointImgList: [photo] }) => photo!.source)).toEqual([
    '_doc/joint.jpg',
    '_doc/unknown.jpg',
  ])
})

it.each([
  ['when the application was sent', null, []],
  ['when another rejection is noticed before the sending', '陈立群', [{ ID: 'bath' }]],
])('photos of check points that no longer exist move to the album %s', async (_, CreaterName, drafts) => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  const [draft] = await DBUtils.sql.select<{ ProcessAcceptanceModel: object; ProcessAcceptancePointList: object[] }>(
    DRAFTS,
  )
  const unknown = { ...result('unknown', ''), ProcessAcceptancePointImgList: [{ source: '_doc/camera.jpg' }] }
  draft!.ProcessAcceptancePointList.push(unknown)
  const ProcessAcceptanceModel = { ...draft!.ProcessAcceptanceModel, Status: 200, CreaterID: '' }
  const ProcessAcceptanceSiteLog = [{ ID: 'no', LogType: 200, CreaterName, CreateTime: '2026/03/02 08:00:00' }]
  await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', {
    ...draft!,
    ...(CreaterName && { ID: 'bath', ProcessAcceptanceModel }),
  })
  post.mockReset().mockImplementation((action: string) =>
    Promise.resolve({
      PostContent:
        action === 'GetListAcceptancePoint'
          ? [{ AcceptancePointID: 'joint' }]
          : CreaterName && { ProcessAcceptanceModel, ProcessAcceptanceSiteLog },
    }),
  )
  shell.files.exists = () => Promise.resolve(true)
  shell.media.composePictures = () => Promise.resolve([])
  await press('申请验收')
  expect(await DBUtils.sql.select(DRAFTS)).toMatchObject(drafts)
  expect([removed.includes('_doc/camera.jpg'), await DBUtils.sql.select('t_photos', { IsHold: false })]).toEqual([
    true,
    [expect.objectContaining({ source: expect.stringContaining('_doc/photos/') as string })],
  ])
})

it.each([
  ["can't be saved", '保存草稿', 'saveRecords', '保存失败'],
  ["can't be deleted", '删除草稿', 'deleteStored', '删除失败'],
] as const)('if a draft %s, the user reads so and the form stays open', async (_, button, operation, said) => {
  vi.spyOn(DBUtils, operation).mockRejectedValueOnce(new Error('full'))
  await press(button)
  expect([memoryPhone.toasts, closed.mock.calls]).toEqual([[said], []])
})

it('an application after a rejection counts as sent even if the response is empty', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  const [draft] = await DBUtils.sql.select<{ ProcessAcceptanceModel: object }>(DRAFTS)
  Object.assign(draft!.ProcessAcceptanceModel, { Status: 200, CreaterID: '' })
  await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', draft!)
  post.mockClear().mockResolvedValue({ PostContent: null })
  await press('申请验收')
  expect([post.mock.calls.map(([action]) => action as string), closed.mock.calls.length]).toEqual([['PAUpdate'], 1])
})

describe('an application after a rejection, which has no draft yet', () => {
  async function openRejected(withPhoto = false) {
    route.query = { ID: 'bath' }
    const model = { ProcessAcceptanceItemID: 'seal', Status: 200, CreaterID: '', AcceptanceAccountStr: 'boss' }
    // A server may leave out empty lists.
    post.mockImplementation((action: string) =>
      Promise.resolve({
        PostContent:
          action === 'GetListAcceptancePoint' ? [{ AcceptancePointID: 'joint' }] : { ProcessAcceptanceModel: model },
      }),
    )
    const { acceptance, actions } = await open()
    const [point] = acceptance.form.data!.points
    point!.ImgList.push({ source: '_doc/joint.jpg' })
    acceptance.enter(point!, withPhoto)
    return actions
  }

  it.each([
    ['with its first photo', () => openRejected(true)],
    [
      'without a network',
      async () => {
        const actions = await openRejected()
        EventUtil.NETWORK.NOW = EventUtil.NETWORK.OFFLINE
        await actions.value.find(({ text }) => text === '申请验收')!.run()
        expect(memoryPhone.toasts.at(-1)).toBe('当前无可用网络，已保存为草稿')
      },
    ],
    [
      'when the login ends',
      async () => {
        await openRejected()
        exposeLoginEndHandlers()
        await memoryPhone.current.callForResult('loginEnds')
      },
    ],
  ])('is saved as a draft %s', async (_, act) => {
    await act()
    await vi.waitFor(async () =>
      expect(await DBUtils.sql.select(DRAFTS, { ID: 'bath' })).toMatchObject([
        { ProcessAcceptancePointList: [{ ProcessAcceptancePointImgList: [{ source: '_doc/joint.jpg' }] }] },
      ]),
    )
  })
})

it.each([
  ['its draft', { saveLocalTime: '7' }],
  ['the acceptance', { ID: 'bath' }],
])(
  'after a second rejection, a draft that was sent without a response becomes a new application with only its new photos, opened by %s',
  async (_, query) => {
    route.query = query
    vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'b.jpg', FileName: 'b', FileType: '.jpg' }])
    const [draft] = await DBUtils.sql.select<{
      ProcessAcceptanceModel: object
      ProcessAcceptancePointList: ReturnType<typeof result>[]
    }>(DRAFTS)
    const ProcessAcceptanceModel = { ...draft!.ProcessAcceptanceModel, Status: 200, CreaterID: '' }
    draft!.ProcessAcceptancePointList[0]!.ProcessAcceptancePointImgList.push({ source: '_doc/new.jpg', CreateTime: 4 })
    await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', { ...draft!, ID: 'bath', ProcessAcceptanceModel })
    NativeUtil.storage('FILES_ON_THE_WAY', { '_doc/joint.jpg': { file: { Address: 'a.jpg' }, at: Date.now() } })
    const arrived = { ...result('joint', ''), ProcessAcceptancePointImgList: [{ FileUrl: 'https://files.test/a.jpg' }] }
    Object.assign(arrived.ProcessAcceptancePointModel, { ID: 'e', onSelect: undefined })
    const stored = {
      ProcessAcceptanceModel,
      ProcessAcceptancePointList: [arrived],
      ProcessAcceptanceSiteLog: [
        { ID: 'no', LogType: 200, CreaterID: 'boss', CreaterName: '陈立群', CreateTime: '2026/03/02 08:00:00' },
      ],
    }
    post.mockReset().mockImplementation((action: string) =>
      Promise.resolve({
        PostContent:
          action === 'GetListAcceptancePoint'
            ? [{ AcceptancePointID: 'joint' }]
            : action === 'PAUpdate'
              ? null
              : stored,
      }),
    )
    const { acceptance, actions } = await open()
    const apply = () => actions.value.find(({ text }) => text === '申请验收')!.run()
    await apply()
    expect([
      memoryPhone.toasts.at(-1),
      acceptance.form.data!.points.map(({ ImgList }) => ImgList.map(({ source }) => source)),
    ]).toEqual([expect.stringContaining('陈立群'), [['_doc/new.jpg']]])
    const [kept, ...others] = await DBUtils.sql.select<{ saveLocalTime: number }>(DRAFTS)
    expect([kept!.saveLocalTime === 7, others]).toEqual([false, []])
    await apply()
    const sent = post.mock.calls.filter(([action]) => action === 'PAUpdate')
    expect(sent).toMatchObject([
      ['PAUpdate', { PostContent: { saveLocalTime: kept!.saveLocalTime, ProcessAcceptancePointList: [{}] } }],
    ])
    expect(await DBUtils.sql.select(DRAFTS)).toEqual([])
  },
)

it('when an application was sent without a response, going back reloads the other pages', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  post.mockRejectedValue(new AxiosError('Network Error', AxiosError.ERR_NETWORK))
  const behind = memoryPhone.create({ id: 'behind', address: '_www/application/index.html#/index' })
  await press('申请验收')
  expect(behind.calls).toEqual([])
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  expect([
    behind.calls.map(([, event]) => event),
    closed.mock.calls.length,
    (await DBUtils.sql.select(DRAFTS)).length,
  ]).toEqual([[EventUtil.ENUMS.REFRESH_LIST], 1, 1])
})

it('the latest input is saved in the draft before an application is sent', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  let kept = ''
  post.mockImplementation(async () => {
    kept = JSON.stringify(await DBUtils.sql.select(DRAFTS))
    return { PostContent: null }
  })
  const { acceptance, actions } = await open()
  const [point] = acceptance.form.data!.points
  point!.Directions = 'sealed twice'
  acceptance.enter(point!, false)
  await actions.value.find(({ text }) => text === '申请验收')!.run()
  expect(kept).toContain('sealed twice')
})

it('an application that arrives at the second attempt reloads the other pages only once', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  post
    .mockResolvedValue({ PostContent: null })
    .mockRejectedValueOnce(new AxiosError('Network Error', AxiosError.ERR_NETWORK))
  const behind = memoryPhone.create({ id: 'behind', address: '_www/application/index.html#/index' })
  const { actions } = await open()
  const apply = actions.value.find(({ text }) => text === '申请验收')!
  await apply.run()
  await apply.run()
  expect([behind.calls.length, closed.mock.calls.length]).toEqual([1, 1])
})

it('when the acceptor was changed without a response, the form asks the server who decides, and keeps its input', async () => {
  route.query = { ID: 'bath', path: 'acceptanceList' }
  const todos = memoryPhone.create({ id: 'todos', address: '_www/application/index.html#/acceptanceList' })
  let AcceptanceAccountStr = ''
  post.mockImplementation((action: string) =>
    Promise.resolve({
      PostContent:
        action === 'GetListAcceptancePoint'
          ? [{ AcceptancePointID: 'joint' }]
          : {
              ProcessAcceptanceModel: {
                ProcessAcceptanceItemID: 'seal',
                Status: 1,
                CreaterID: 'author',
                AcceptanceAccountStr,
              },
            },
    }),
  )
  const { acceptance, actions } = await open()
  const [point] = acceptance.form.data!.points
  point!.Directions = 'tight'
  acceptance.enter(point!, false)
  const offered = async () => {
    post.mockClear()
    EventUtil.trigger(EventUtil.ENUMS.REFRESH_LIST)
    await vi.waitFor(() => expect(post).toHaveBeenCalled())
    await new Promise((resolve) => setTimeout(resolve, 50))
    return actions.value.map(({ text }) => text)
  }
  expect([await offered(), point!.list.length, todos.calls]).toEqual([['验收不通过', '重选验收人', '验收通过'], 1, []])
  AcceptanceAccountStr = 'colleague'
  expect(await offered()).toEqual([])
  expect(todos.calls).toMatchObject([['EventUtil.trigger', EventUtil.ENUMS.REFRESH_LIST, { AcceptanceAccountStr }]])
})

describe('an acceptance that waits for the user', () => {
  const COPIES = 't_process_ProcessAcceptanceModel'
  const ProcessAcceptanceModel = { ProcessAcceptanceItemID: 'seal', Status: 1, AcceptanceAccountStr: 'me' }
  let record: { ProcessAcceptanceModel: object; ProcessAcceptanceSiteLog: object[] }
  let answers: Record<string, () => unknown>

  beforeEach(async () => {
    const AuthList = [{ AuthorityCode: VOID_ACCEPTANCE_RIGHT }]
    memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: 'me', UserName: '周敏', AuthList }))
    route.query = { ID: 'bath' }
    record = { ProcessAcceptanceModel, ProcessAcceptanceSiteLog: [] }
    await DBUtils.saveRecords(COPIES, 'ProcessAcceptanceID', { ProcessAcceptanceID: 'bath', Status: 1 })
    vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
    answers = {
      GetListAcceptancePoint: () => [{ AcceptancePointID: 'joint' }],
      GetSingleProcessAcceptance: () => structuredClone(record),
    }
    post
      .mockReset()
      .mockImplementation(async (action: string) => ({ PostContent: (await answers[action]?.()) ?? true }))
  })

  async function openWithPhoto() {
    const { acceptance, actions } = await open()
    const [point] = acceptance.form.data!.points
    point!.ImgList.push({ source: '_doc/joint.jpg' })
    acceptance.enter(point!, false)
    return (button: string) => actions.value.find(({ text }) => text === button)!.run()
  }
  const requestsOf = (action: string) => post.mock.calls.filter(([key]) => key === action)
  const step = (LogType: number, CreaterID: string, time: string) => ({
    ID: time,
    LogType,
    CreaterID,
    CreateTime: `2026/03/02 ${time}`,
  })

  it.each([
    ['验收通过', 'closes the form', 'PAProcessAccepting', '当前已验收，请勿重复操作', 1, 0],
    ['作废', 'tells who was faster', 'Abolished', '其他人已于03-02 08:00验收不通过', 0, 1],
  ])(
    'after another user has decided, %s %s and sends nothing',
    async (button, _, action, message, closings, copies) => {
      const run = await openWithPhoto()
      record = {
        ProcessAcceptanceModel: { ...ProcessAcceptanceModel, Status: 200 },
        ProcessAcceptanceSiteLog: [step(200, 'other', '08:00:00')],
      }
      await run(button)
      expect([memoryPhone.toasts, closed.mock.calls.length, requestsOf(action)]).toEqual([[message], closings, []])
      expect(await DBUtils.sql.select(COPIES)).toHaveLength(copies)
    },
  )

  it('a verdict whose response was lost is sent again, even if the applicant has applied again since', async () => {
    const run = await openWithPhoto()
    answers.PAProcessAccepting = () => Promise.reject(new AxiosError('Network Error', AxiosError.ERR_NETWORK))
    await run('验收不通过')
    record.ProcessAcceptanceSiteLog = [step(200, 'me', '08:00:00'), step(1, 'other', '09:00:00')]
    delete answers.PAProcessAccepting
    await run('验收不通过')
    const keys = requestsOf('PAProcessAccepting').map(([, { saveLocalTime }]) => saveLocalTime as unknown)
    expect([keys.length, new Set(keys).size, closed.mock.calls.length]).toEqual([2, 1, 1])
  })

  it.each(['验收通过', '作废'])(
    'after a rejection whose response was lost and a new application, %s is held back',
    async (button) => {
      const run = await openWithPhoto()
      answers.PAProcessAccepting = () => Promise.reject(new AxiosError('Network Error', AxiosError.ERR_NETWORK))
      await run('验收不通过')
      record.ProcessAcceptanceSiteLog = [step(200, 'me', '08:00:00'), step(1, 'other', '09:00:00')]
      post.mockClear()
      await run(button)
      expect([requestsOf('PAProcessAccepting'), requestsOf('Abolished'), memoryPhone.toasts.at(-1)]).toEqual([
        [],
        [],
        '其他人已于03-02 09:00申请验收',
      ])
    },
  )

  it.each([
    ['验收通过', 'PAProcessAccepting'],
    ['作废', 'Abolished'],
  ])("%s takes it off the phone's to-dos, even if the response doesn't contain it", async (button, action) => {
    const run = await openWithPhoto()
    await run(button)
    expect([requestsOf(action).length, await DBUtils.sql.select(COPIES)]).toEqual([1, []])
  })
})

it('after a step on the page of a message the form shows the acceptance, though its draft is gone, but keeps unsaved input', async () => {
  const [draft] = await DBUtils.sql.select<object>(DRAFTS)
  await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', { ...draft, ID: 'bath' })
  const ProcessAcceptanceModel = { ProcessAcceptanceItemID: 'seal', Status: 1, CreaterID: 'author' }
  post
    .mockReset()
    .mockImplementation((action: string) =>
      Promise.resolve({ PostContent: action === 'GetListAcceptancePoint' ? [] : { ProcessAcceptanceModel } }),
    )
  const { acceptance, actions } = await open()
  const offered = async () => {
    EventUtil.trigger('record_change', { id: 'bath' })
    await vi.waitUntil(() => !acceptance.form.loading)
    await new Promise((resolve) => setTimeout(resolve, 50))
    return actions.value.map(({ text }) => text)
  }
  acceptance.enter(acceptance.form.data!.points[0]!, false)
  expect(await offered()).toContain('申请验收')
  await acceptance.deleteDraft()
  expect(await offered()).not.toContain('申请验收')
})

it('a refused application leaves out only the taken places, and its next attempt sends the rest with all photos', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  const [draft] = await DBUtils.sql.select<{ ProcessAcceptanceModel: object }>(DRAFTS)
  Object.assign(draft!.ProcessAcceptanceModel, { PositionStr: '201，202' })
  const ProcessAcceptanceSiteList = [{ RoomID: '201' }, { RoomID: '202' }]
  await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', { ...draft!, ProcessAcceptanceSiteList })
  let isRefused = true
  let states: object[] = []
  post.mockReset().mockImplementation((action: string) => {
    if (action !== 'PACreate') return Promise.resolve({ PostContent: states })
    return isRefused ? Promise.reject({ data: { State: 2, Msg: '不能申请' } }) : Promise.resolve({ PostContent: null })
  })
  const stored = () => DBUtils.sql.select(DRAFTS)

  await press('申请验收')
  expect([memoryPhone.toasts, await stored()]).toMatchObject([[], [{ ProcessAcceptanceSiteList }]])
  states = [{ ProcessAcceptanceItemID: 'seal', RoomID: '201', Status: 1 }]
  await press('申请验收')
  expect([memoryPhone.toasts, await stored()]).toMatchObject([
    [expect.stringContaining('已去掉201，')],
    [{ ProcessAcceptanceSiteList: [{ RoomID: '202' }], ProcessAcceptanceModel: { PositionStr: '202' } }],
  ])
  // Opens the draft again, as after a closed phone.
  isRefused = false
  await press('申请验收')
  expect(post.mock.lastCall).toMatchObject([
    'PACreate',
    {
      PostContent: {
        ProcessAcceptanceSiteList: [{ RoomID: '202' }],
        ProcessAcceptancePointList: [{ ProcessAcceptancePointImgList: [{ FileUrl: 'a.jpg' }] }],
      },
    },
  ])
})

it('photos move to the album if another user has already handled the acceptance', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  const [draft] = await DBUtils.sql.select(DRAFTS)
  const taken = { ...result('joint', ''), ProcessAcceptancePointImgList: [{ source: '_doc/camera.jpg' }] }
  await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', { ...draft!, ProcessAcceptancePointList: [taken] })
  post.mockReset().mockRejectedValue({ data: { State: 8 } })
  shell.files.exists = () => Promise.resolve(true)
  shell.media.composePictures = () => Promise.resolve([])
  await press('申请验收')
  expect([closed.mock.calls.length, await DBUtils.sql.select('t_photos', { IsHold: false })]).toEqual([
    1,
    [expect.objectContaining({ source: expect.stringContaining('_doc/photos/') as string })],
  ])
})

it('a server error shows a message, and the form stays open', async () => {
  vi.spyOn(NativeUtil, 'uploadImgs').mockResolvedValue([{ Address: 'a.jpg', FileName: 'a', FileType: '.jpg' }])
  post.mockRejectedValue(new AxiosError('502', AxiosError.ERR_BAD_RESPONSE, undefined, null, {} as AxiosResponse))
  await press('申请验收')
  expect([memoryPhone.toasts, closed.mock.calls]).toEqual([['操作没有完成，请重试'], []])
})

it('a note written after the last photo is saved in the draft when the app goes to the background', async () => {
  const { acceptance } = await open()
  const [point] = acceptance.form.data!.points
  point!.Directions = 'sealed twice'
  acceptance.enter(point!, false)
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(async () => expect(JSON.stringify(await DBUtils.sql.select(DRAFTS))).toContain('sealed twice'))
})

it.each([
  ['the draft of the next application', 'after a rejection', 200, EventUtil.NETWORK.WIFI, 1, 'boss'],
  ['the draft of the next application', 'without a network', 200, EventUtil.NETWORK.OFFLINE, 1, 'boss'],
  ['the data of the server', 'while it waits again', 1, EventUtil.NETWORK.WIFI, 0, 'other'],
])('an acceptance opens with %s %s, and its draft stays unchanged', async (_, _when, Status, network, photos, who) => {
  const [draft] = await DBUtils.sql.select<{ ProcessAcceptanceModel: object }>(DRAFTS)
  const ProcessAcceptanceModel = { ...draft!.ProcessAcceptanceModel, Status: 200, CreaterID: '' }
  await DBUtils.saveRecords(DRAFTS, 'saveLocalTime', { ...draft!, ID: 'bath', ProcessAcceptanceModel })
  const before = await DBUtils.sql.select(DRAFTS)
  post.mockReset().mockImplementation((action: string) =>
    Promise.resolve({
      PostContent:
        action === 'GetListAcceptancePoint'
          ? [{ AcceptancePointID: 'joint' }]
          : { ProcessAcceptanceModel: { ...ProcessAcceptanceModel, Status, AcceptanceAccountStr: 'other' } },
    }),
  )
  EventUtil.NETWORK.NOW = network
  route.query = { ID: 'bath' }
  const { acceptance } = await open()
  const { points, record } = acceptance.form.data!
  expect([points[0]!.ImgList.length, record.ProcessAcceptanceModel.AcceptanceAccountStr]).toEqual([photos, who])
  expect(await DBUtils.sql.select(DRAFTS)).toEqual(before)
})
