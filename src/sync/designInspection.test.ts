/*
 * Runs the downloads and the upload of design inspections against a database in memory and a
 * server made of the `answers` table. A test fills `answers`, calls a service function and checks
 * its result, the requests noted in `asked` and the rows in the tables. Tables and download times
 * live on within one test, so a second download starts from the state that the first one left.
 */
import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { BathReAssignPrincipaler } from '@/services/designInspection'
import {
  BatchCreateProblem,
  delectSyncCheckProblemInfoList,
  DesignInspectionBatchList,
  SyncCheckProblemInfoList,
} from './areas/designInspection'

/** The contents of the server's responses, by controller and action. */
let answers: Record<string, unknown>
let asked: { action: string; content: Record<string, unknown> }[]

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  answers = {}
  asked = []
  // An action without an entry in `answers` gets an empty list, so a test names only the responses
  // that matter to it.
  http.defaults.adapter = (config) => {
    const action = config.url!.split('/').slice(-2).join('/')
    asked.push({ action, content: (JSON.parse(config.data as string) as { PostContent: never }).PostContent })
    const text = JSON.stringify({ State: 1, PostContent: answers[action] ?? [] })
    const data = config.responseType === 'blob' ? new Blob([text]) : text
    return Promise.resolve({ data, status: 200, statusText: '', headers: { date: new Date().toUTCString() }, config })
  }
})

const idsIn = async (table: string, key: string) =>
  (await DBUtils.sql.select<Record<string, string>>(table)).map((row) => row[key]).sort()

it('batches are stored with their positions, people and check items; all closed rows but people are deleted', async () => {
  const download = () =>
    DesignInspectionBatchList({ IsDepartment: 1, design_inspection_batch_list: ['design_inspection_batch_list'] })
  const batch = (id: string) => ({ DesignInspectionBatchID: id, DesignInspectionTemplateID: `template of ${id}` })
  // Without batches there is nothing to ask positions, people or check items for: one request is
  // enough.
  expect(await download()).toEqual([])
  expect(asked).toHaveLength(1)

  answers = {
    'DesignInspectionBatch/List': [batch('a'), batch('b')],
    'DesignInspectionBatch/PositionList': [{ PositionID: 'roof' }, { PositionID: 'hall' }],
    'DesignInspectionBatch/SynchronizeDepartmentAccountList': [
      { DepartmentAccountID: 'zhou', HeadImg: 'zhou.jpg' },
      { DepartmentAccountID: 'chen', HeadImg: '', IsClosed: true },
    ],
    'DesignInspectionCheckItem/List': [{ DesignInspectionCheckItemID: 'doors' }],
  }
  // `zhou.jpg` is the only picture, because an empty `HeadImg` names none.
  expect(await download()).toEqual(['zhou.jpg'])

  // Forgets the earlier requests, so that the comparison below sees those of the third download
  // alone.
  asked = []
  answers = {
    'DesignInspectionBatch/List': [{ ...batch('b'), IsClosed: true }],
    'DesignInspectionBatch/PositionList': [{ PositionID: 'hall', IsClosed: true }],
    'DesignInspectionCheckItem/List': [{ DesignInspectionCheckItemID: 'doors', IsClosed: true }],
  }
  await download()
  // This test runs on the real clock, so only the form of the time can be checked.
  const time = expect.stringMatching(/^\d{4}\/\d\d\/\d\d \d\d:\d\d:\d\d$/) as string
  // The follow-up requests name only b, the batch in this response, even though it is closed. The
  // time is called `LastUpdateTime` in the second request and `UpdateTime` in the other three.
  expect(asked.map(({ content }) => content)).toEqual([
    { IsDepartment: 1, design_inspection_batch_list: ['design_inspection_batch_list'], UpdateTime: time },
    { DesignInspectionBatchIDList: ['b'], LastUpdateTime: time },
    { DesignInspectionBatchIDList: ['b'], UpdateTime: time },
    { DesignInspectionTemplateIDList: ['template of b'], UpdateTime: time },
  ])
  expect(await idsIn('t_design_inspection_batch', 'DesignInspectionBatchID')).toEqual(['a'])
  expect(await idsIn('t_design_inspection_position', 'PositionID')).toEqual(['roof'])
  expect(await idsIn('t_design_inspection_checkItemList', 'DesignInspectionCheckItemID')).toEqual([])
  // chen stays although the row came with `IsClosed`, and an empty answer for people removes
  // nobody.
  expect(await idsIn('t_department_account', 'DepartmentAccountID')).toEqual(['chen', 'zhou'])
})

it('a settled problem is deleted with its steps', async () => {
  const step = (id: string, DesignInspectionCheckProblemID: string) => ({
    DesignInspectionProblemTrackingID: id,
    DesignInspectionCheckProblemID,
  })
  answers['DesignInspectionCheckProblem/SyncCheckProblemInfoList'] = {
    CheckProblemModelList: [{ DesignInspectionCheckProblemID: 'a' }, { DesignInspectionCheckProblemID: 'b' }],
    ProblemTrackingList: [step('1', 'a'), step('2', 'a'), step('3', 'b')],
    ProblemImagesList: [{ DesignInspectionProblemTrackingID: '3', FileUrl: '3.jpg' }],
  }
  expect(await SyncCheckProblemInfoList({})).toEqual(['3.jpg'])
  answers['DesignInspectionCheckProblem/SyncCheckProblemDeleteInfoList'] = ['a']
  // The server answers with ids alone. Deleting a takes steps 1 and 2 along; step 3 belongs to b
  // and keeps its picture in `picList`.
  expect(await delectSyncCheckProblemInfoList({})).toEqual([])
  expect(await idsIn('t_check_dsproblem', 'DesignInspectionCheckProblemID')).toEqual(['b'])
  expect(await DBUtils.sql.select('t_dsproblem_tracking')).toEqual([
    { ...step('3', 'b'), picList: [{ DesignInspectionProblemTrackingID: '3', FileUrl: '3.jpg' }] },
  ])
})

it('a problem that the user transfers during a download does not come back to him with it', async () => {
  const ids = ['transferred', 'other']
  const CheckProblemModelList = ids.map((id) => ({ DesignInspectionCheckProblemID: id, PrincipalID: 'user' }))
  answers['DesignInspectionCheckProblem/SyncCheckProblemInfoList'] = { CheckProblemModelList }
  await SyncCheckProblemInfoList({})
  // Not awaited: the transfer must be accepted while this download is under way with a row that
  // still names `user`. Awaited here, it would end before the transfer and prove nothing.
  const download = SyncCheckProblemInfoList({})
  await BathReAssignPrincipaler(['transferred'], { PrincipalID: 'zhou', PrincipalName: '', PrincipalOrgID: '' }, 'key')
  await download
  expect(await idsIn('t_check_dsproblem', 'PrincipalID')).toEqual(['user', 'zhou'])
})

it('sends waiting problems, photos with a layer first, and keeps the drafts', async () => {
  Expansion.AliOSS.open = false
  shell.files.read = (path) => Promise.resolve(new Blob([path]))
  // Makes the address from the file's name, so that the expected content shows where each photo
  // ended up.
  shell.transfers.send = ({ body }) => {
    const Address = `sent/${(body as { fileName: string }[])[0]!.fileName}`
    const text = JSON.stringify({ State: 1, PostContent: [{ Address, FileName: '', FileType: '.jpg' }] })
    return Promise.resolve({ status: 200, text, header: () => null })
  }
  const photos = [
    { source: 'plain' },
    { source: 'first', foreground: 'layer' },
    { source: 'second', foreground: 'layer' },
  ]
  const problem = { CheckProblemModel: { ImgUrl: 'plain' }, BaseInfoModel: { ProblemImagesList: photos } }
  await DBUtils.saveRecords('t_local_dsProblem', 'saveLocalTime', [
    { ...problem, saveLocalTime: 'draft', missionStatus: 0 },
    { ...problem, saveLocalTime: 'waiting', missionStatus: 200 },
  ])
  await BatchCreateProblem()
  const sentFile = (name: string) => ({ FileUrl: `sent/${name}`, FileName: '', FileType: '.jpg' })
  // Only the problem with `missionStatus` 200 is sent, and the photos don't show up here because
  // they bypass `http`. The two photos with a foreground move before `plain` and keep their own
  // order. `ImgUrl` gets the address of the photo that is now first, not that of `plain`, which it
  // named before.
  expect(asked).toEqual([
    {
      action: 'DesignInspectionCheckProblem/BatchCreateProblem',
      content: [
        {
          saveLocalTime: 'waiting',
          missionStatus: 200,
          CheckProblemModel: { ImgUrl: 'sent/first' },
          BaseInfoModel: { ProblemImagesList: [sentFile('first'), sentFile('second'), sentFile('plain')] },
        },
      ],
    },
  ])
  // The sent problem leaves the table; the draft stays.
  expect(await idsIn('t_local_dsProblem', 'saveLocalTime')).toEqual(['draft'])
})
