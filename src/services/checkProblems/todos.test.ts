/*
 * Checks which stored problems wait for the user or his firm, and which texts a follow-up row
 * shows. The list tests query an in-memory database that is filled anew before each test, with a
 * signed-in user and one project on the phone. The text tests need no stored rows: they freeze the
 * clock and pass a problem through `withFollowUpTexts` and then `timeLeftToRectify`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { DBUtils } from '@/db'
import { type CheckProblemModel, ProblemTodoService } from '.'
import { timeLeftToRectify, withFollowUpTexts } from './todos'

const me = 'me'
const firm = 'firm'

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  memoryPhone.storage.set('UserInfo', JSON.stringify({ ID: me, OrgModel: { id: firm } }))
  // Only problems of projects in this table are listed, which is why 'elsewhere', in project
  // 'left', must not appear in any result.
  await DBUtils.saveRecords('t_projects_Synchronize', 'ProID', [{ ProID: 'here' }])
  const rows = [
    { id: 'rectify', Status: 1, RectificationID: me, RectificationOrgID: firm, CreateTime: '2026/12/01 08:00:00' },
    { id: 'look again', Status: 2, RetestID: me, CreateTime: '2026/12/02 08:00:00' },
    { id: 'colleague', Status: 1, RectificationID: 'other', RectificationOrgID: firm },
    { id: 'look again, firm', Status: 2, RetestID: 'other', RetestOrgID: firm },
    { id: 'rectified', Status: 2, RectificationID: me, RectificationOrgID: firm },
    { id: 'elsewhere', Status: 1, RectificationID: me, RectificationOrgID: firm, ProID: 'left' },
  ]
  // The row's own fields are spread last, so they replace the defaults: 'elsewhere' gets the
  // project 'left' instead of 'here'.
  await DBUtils.saveRecords(
    't_check_problem',
    'CheckProblemID',
    rows.map(({ id, ...row }) => ({
      CheckProblemID: id,
      ProID: 'here',
      RectificationID: '',
      RectificationOrgID: '',
      RetestID: '',
      CreateTime: '',
      ...row,
    })),
  )
})

it('without a network the phone lists the problems that wait for the user and for his firm, the newest first', async () => {
  const ids = async (problems: ReturnType<typeof ProblemTodoService.openProblemsOfUser>) =>
    (await (await problems).page({ PageNumber: 1, PageSize: 10 })).Items.map(({ CheckProblemID }) => CheckProblemID)
  expect(await ids(ProblemTodoService.openProblemsOfUser())).toEqual(['look again', 'rectify'])
  // 'colleague' has an empty creation time and so comes last. 'look again, firm' is missing
  // because the firm's condition asks for open problems to rectify, not for those to inspect
  // again.
  expect(await ids(ProblemTodoService.openProblemsOfFirm())).toEqual(['rectify', 'colleague'])
  expect(await ProblemTodoService.countOpenProblemsOfFirm()).toBe(2)
})

it('no problem waits for the user or his firm while none is assigned', async () => {
  await DBUtils.sql.remove('t_check_problem')
  // This record has none of the fields for persons or firms that the conditions compare, and its
  // status is neither open nor rectified.
  await DBUtils.saveRecords('t_check_problem', 'CheckProblemID', { CheckProblemID: 'new', ProID: 'here', Status: 3 })
  expect([
    (await ProblemTodoService.openProblemsOfUser()).count,
    await ProblemTodoService.countOpenProblemsOfFirm(),
  ]).toEqual([0, 0])
})

afterEach(() => {
  vi.useRealTimers()
})

// The clock stands at 24 December, 10:00. A deadline on the 22nd at 10:00 is 48 hours past, so two
// days; one on the 25th at 12:00 is 26 hours ahead, so one day and two hours. Status '1' works as
// text because `withFollowUpTexts` turns it into a number before the strict comparison. Status 2
// no longer waits to be rectified and shows nothing.
it.each([
  [1, '2026/12/22 10:00:00', '已逾期2天'],
  ['1', '2026/12/22 10:00:00', '已逾期2天'],
  [3, '2026/12/25 12:00:00', '1天2小时后逾期'],
  [2, '2026/12/22 10:00:00', ''],
])('a problem in status %j with the deadline %s shows "%s"', (Status, RectificationDate, timeLeft) => {
  vi.useFakeTimers({ now: new Date(2026, 11, 24, 10) })
  const problem = {
    Status,
    RectificationDate,
    ProblemDescription: '通缝',
    ProblemSupplement: '长约三米',
    FloorName: '5',
  }
  const row = withFollowUpTexts(problem as unknown as CheckProblemModel)
  expect(timeLeftToRectify(row).text).toBe(timeLeft)
  expect(row).toMatchObject({
    deadline: RectificationDate.slice(0, 10).replaceAll('/', '-'),
    description: '通缝 长约三米',
    positionText: '\n\n5层\n',
  })
})
