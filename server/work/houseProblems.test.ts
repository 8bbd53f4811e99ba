import { beforeAll, expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { projects } from '../company/records'
import { State } from '../envelope'
import { customerServiceAgent } from './customerService'
import { houseProblems, houseProblemTrackings } from './houseProblems'

const COLLEAGUE = '13900000029'
const FOREMAN = '13800000004'
let company: SampleCompany

beforeAll(async () => {
  company = await SampleCompany.create()
})

const ask = <Content = unknown>(who: string, action: string, content: unknown, key?: string) =>
  company.sender('HomeCheckProblem')<Content>(who, action, content, key)
const serve = (action: string, content: unknown) => company.sender('CustomerService')(OWNER, action, content)
const problemOf = (text: string) =>
  company.store.table(houseProblems).where({ ProID: company.project.ProID, ProblemDescription: text })[0]!
const step = (text: string) => ({
  HomeProblemTrackingModel: { CheckProblemID: problemOf(text).HomeCheckProblemID, Content: '已处理' },
})

it('only the rectifying firm replies to a problem, only once, and later users are told who was faster', async () => {
  const leak = step('主卧窗台渗水')
  for (const who of [OWNER, SUPERVISOR])
    expect(await ask(who, 'PendingRetest', leak)).toMatchObject({ State: State.refused })
  // Another firm can't see the problem, and is told that it is gone.
  expect(await ask(FOREMAN, 'GoBack', leak)).toMatchObject({ State: State.alreadyHandled })
  expect(await ask(COLLEAGUE, 'PendingRetest', leak, 'k1')).toMatchObject({ State: State.success })
  expect(await ask(COLLEAGUE, 'PendingRetest', leak, 'k1')).toMatchObject({ State: State.success })
  for (const action of ['PendingRetest', 'GoBack']) {
    expect(await ask(CONTRACTOR, action, leak)).toMatchObject({
      State: State.alreadyHandled,
      Msg: expect.stringMatching(/^朱丽华已于.*整改回复$/) as string,
    })
  }
  const { CheckProblemID } = leak.HomeProblemTrackingModel
  expect(company.store.table(houseProblemTrackings).where({ CheckProblemID, Content: '已处理' })).toHaveLength(1)
})

it('owner and supervisor see all problems, a firm its own, and all users the figures of the whole project', async () => {
  const { ProID } = company.project
  const count = async (who: string) =>
    (await ask<{ TotalItems: number }>(who, 'GetPageList', { ProID })).PostContent.TotalItems
  expect([await count(OWNER), await count(SUPERVISOR), await count(FOREMAN)]).toEqual([12, 12, 1])
  const counted = company.store.table(projects).where({ ProName: '湖畔中心' })[0]!.ProID
  expect((await ask(CONTRACTOR, 'HomeCheckProblemProportion', { ProID: counted })).PostContent).toEqual({
    ProblemCount: 23,
    Proportion: 60.87,
  })
})

it('problems that are closed or assigned to another firm are removed from the phones of the first firm', async () => {
  const { ProID } = company.project
  const since = { UpdateTime: new Date(Date.now() - 1000).toISOString() }
  const [lost, closed] = ['客厅墙面开裂', '入户门关闭不严'].map((text) => problemOf(text).HomeCheckProblemID)
  const other = problemOf('厨房插座无电').RectificationID
  await serve('Assign', { ids: [lost], AccountID: other })
  await serve('Close', { ids: [closed] })
  const finished = async (who: string) =>
    (
      await ask<{ HomeCheckProblemID: string }[]>(who, 'SynchronizeMyCompleteCheckProblemList', {
        customer_problem_delete: [ProID],
        ...since,
      })
    ).PostContent.map((row) => row.HomeCheckProblemID)
  expect(await finished(CONTRACTOR)).toEqual(expect.arrayContaining([lost, closed]))
  expect(await finished(FOREMAN)).not.toContain(lost)
  const open = await ask<{ HomeCheckProblemModel: { HomeCheckProblemID: string } }[]>(
    FOREMAN,
    'SynchronizeAuthHomeCheckProblemList',
    { customer_problem: [ProID], UpdateTime: null },
  )
  expect(open.PostContent.map((row) => row.HomeCheckProblemModel.HomeCheckProblemID)).toContain(lost)
  expect(company.store.table(houseProblemTrackings).all().at(-1)).toMatchObject(customerServiceAgent)
})
