import { beforeAll, expect, it, vi } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import type { PagedResult } from '../../src/app/request'
import type {
  CollectionTask,
  FillRow,
  SavedFillRow,
  SummaryRow,
  TemplateColumn,
  Unit,
} from '../../src/services/informationCollection/records'
import { createCollectionFormRows } from '../../src/services/informationCollection/fill'
import { sampleId } from '../company/records'
import { State } from '../envelope'
import { HOUR, timeWithDashes } from '../times'

let company: SampleCompany
let IGTID: string

beforeAll(async () => {
  company = await SampleCompany.create()
  IGTID = sampleId('template 安全自查')
})

const ask = <Content>(mobile: string, action: string, content: unknown, key?: string) =>
  company.sender('Engineering')<Content>(mobile, action, content, key)

const publish = async (people: string[], FillEimension = 2) =>
  (
    await ask<string>(OWNER, 'InfoGetTask/Publish', {
      InfoGetTaskName: '抽查',
      InfoGetTemplateID: IGTID,
      FillEimension,
      EndTime: timeWithDashes(Date.now() + HOUR),
      AccountIDList: people.map(company.accountOf),
    })
  ).PostContent

async function rowsFor(mobile: string, InfoGetTaskID: string): Promise<FillRow[]> {
  const units = await ask<Unit[]>(mobile, 'InfoGetTask/GetTaskAuthInfo', { InfoGetTaskID, FillEimension: 2 })
  const columns = await ask<TemplateColumn[]>(mobile, 'InfoGetTemplateDetails/List', { IGTID })
  return createCollectionFormRows(InfoGetTaskID, units.PostContent, columns.PostContent, [])
}

/** Counts the to-dos for the record: open ones (`Status` 1) or completed ones (2). */
const todosOf = async (mobile: string, record: string, Status: number) => {
  const { PostContent } = await company.sender('UserTask')<PagedResult<{ BusinessTableID: string }>>(
    mobile,
    'GetMyPage',
    { ModuleCodeList: [19], Status },
  )
  return PostContent.Items.filter(({ BusinessTableID }) => BusinessTableID === record).length
}

const openWork = async (mobile: string, record: string) => {
  const messages = await company.sender('AppMsgPullLogs')<string[]>(mobile, 'GetMyNoStatusList', {})
  return [await todosOf(mobile, record, 1), messages.PostContent.filter((text) => text.includes(record)).length]
}

const tabOf = async (mobile: string, record: string) => {
  const pages = await Promise.all(
    [1, 2, 3].map((Type) => ask<PagedResult<CollectionTask>>(mobile, 'InfoGetTask/GetMyPage', { Type })),
  )
  return (
    pages.findIndex(({ PostContent }) => PostContent.Items.some(({ InfoGetTaskID }) => InfoGetTaskID === record)) + 1
  )
}

it('a submission and a recall change the to-do of one person, and those who have missed the deadline can still answer', async () => {
  const task = await publish([CONTRACTOR, SUPERVISOR])
  const counts = async () =>
    (
      await ask<PagedResult<{ InfoGetTaskID: string; SubmitCount: number; NotSubmitCount: number }>>(
        OWNER,
        'InfoGetTask/GetInfoGetTaskSubmitPage',
        { InfoGetOrgID: company.project.OrgID },
      )
    ).PostContent.Items.filter(({ InfoGetTaskID }) => InfoGetTaskID === task).map((each) => [
      each.SubmitCount,
      each.NotSubmitCount,
    ])[0]
  expect(await openWork(CONTRACTOR, task)).toEqual([1, 1])

  const rows = await rowsFor(CONTRACTOR, task)
  expect(await ask(CONTRACTOR, 'InfoGetFill/Save', rows, 'form')).toMatchObject({ State: State.success })
  expect([await openWork(CONTRACTOR, task), await openWork(SUPERVISOR, task)]).toEqual([
    [0, 0],
    [1, 1],
  ])
  expect([await tabOf(CONTRACTOR, task), await tabOf(SUPERVISOR, task), await counts()]).toEqual([2, 1, [1, 1]])

  for (let time = 0; time < 2; time++) await ask(CONTRACTOR, 'InfoGetFill/Cancel', task)
  expect([await openWork(CONTRACTOR, task), await tabOf(CONTRACTOR, task), await counts()]).toEqual([[1, 1], 1, [0, 2]])
  await ask(CONTRACTOR, 'InfoGetFill/Save', rows, 'another form')

  vi.useFakeTimers({ now: Date.now() + 1.5 * HOUR, toFake: ['Date'] })
  try {
    expect([await openWork(CONTRACTOR, task), await openWork(SUPERVISOR, task)]).toEqual([
      [0, 0],
      [0, 0],
    ])
    expect([await todosOf(CONTRACTOR, task, 2), await todosOf(SUPERVISOR, task, 2)]).toEqual([1, 0])
    expect([await tabOf(CONTRACTOR, task), await tabOf(SUPERVISOR, task)]).toEqual([2, 3])
    await ask(CONTRACTOR, 'InfoGetFill/Cancel', task)
    await ask(SUPERVISOR, 'InfoGetFill/Save', await rowsFor(SUPERVISOR, task))
    expect([await tabOf(CONTRACTOR, task), await tabOf(SUPERVISOR, task), await counts()]).toEqual([3, 2, [1, 1]])
  } finally {
    vi.useRealTimers()
  }
})

it('each unit has one answer, and the submission of another form does not overwrite it', async () => {
  const task = await publish([CONTRACTOR])
  const rows = await rowsFor(CONTRACTOR, task)
  const save = (list: FillRow[], key: string) => ask(CONTRACTOR, 'InfoGetFill/Save', list, key)
  const renamed = rows.map((row) => ({
    ...row,
    InfoGetFillModel: { ...row.InfoGetFillModel, InfoGetFillID: 'made up' },
  }))
  const foreign = rows.map((row) => ({ ...row, InfoGetFillModel: { ...row.InfoGetFillModel, ProjectID: 'elsewhere' } }))

  expect(await save([], 'a')).toMatchObject({ State: State.refused })
  expect(await save(foreign, 'a')).toMatchObject({ State: State.refused, Msg: '提交的单位不在您的填报范围内' })
  await save(rows, 'a')
  // The first response was lost, so the phone sends the answers again.
  expect(await save(renamed, 'a')).toMatchObject({ State: State.success })
  expect(await save(rows, 'b')).toMatchObject({ State: State.refused, Msg: '您已在其他手机上提交，如需修改请先撤回' })
  const saved = await ask<SavedFillRow[]>(CONTRACTOR, 'InfoGetFill/GetList', { InfoGetTaskID: task })
  expect(saved.PostContent).toHaveLength(rows.length)

  const summary = await ask<PagedResult<SummaryRow>>(OWNER, 'InfoGetTask/GetPageReport2', task)
  expect(summary.PostContent.Items.map((row) => row['分期项目'])).toEqual(
    rows.map((row) => row.InfoGetFillModel.ProjectName),
  )
  expect(await ask(CONTRACTOR, 'InfoGetTask/GetPageReport2', task)).toMatchObject({ State: State.refused })
  expect(await ask(SUPERVISOR, 'InfoGetTask/GetTaskAuthInfo', { InfoGetTaskID: task })).toMatchObject({
    State: State.refused,
  })
})
