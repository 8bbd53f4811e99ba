import { expect, it } from 'vitest'
import { type ProblemRoleFields, PROBLEM_STEP, type ProblemStepKind } from '@/services/checkProblems'
import { offeredProblemSteps } from './steps'
import {
  emptyProblemFilterSheet,
  LATE_QUICK_FILTER,
  toFollowUpFilter,
  QUALITY_QUICK_FILTER,
  type ProblemListFilters,
} from './wishes'

const { REPLY, COMMUNICATE, CLOSE, VOID, AGREE, DISAGREE } = PROBLEM_STEP
const me = { ID: 'me', OrgModel: { id: 'firm', OrgType: 1 } }

it.each<[string, Partial<ProblemRoleFields>, ProblemStepKind[]]>([
  [
    'open, for its creator, who rectifies it',
    { Status: 1, CreaterID: 'me', RectificationID: 'me' },
    [REPLY, COMMUNICATE, CLOSE, VOID],
  ],
  ['open, for a colleague of the rectifier', { Status: 1, RectificationOrgID: 'firm' }, [REPLY, COMMUNICATE]],
  ['rectified, for its creator', { Status: 2, CreaterID: 'me' }, [COMMUNICATE]],
  [
    'rectified, for a colleague of the re-inspector',
    { Status: 2, RetestOrgID: 'firm' },
    [COMMUNICATE, AGREE, DISAGREE],
  ],
  ['unassigned, for its creator', { Status: 3, CreaterID: 'me' }, []],
  ['done, for a user with all roles', { Status: 200, CreaterID: 'me', RectificationID: 'me', RetestID: 'me' }, []],
])('the steps offered on a problem that is %s', (_name, problem, kinds) => {
  expect(offeredProblemSteps(problem as ProblemRoleFields, me)).toEqual(kinds)
})

const ask = ({
  sheet,
  ...wishes
}: Partial<Omit<ProblemListFilters, 'sheet'>> & { sheet?: Partial<ProblemListFilters['sheet']> }) =>
  toFollowUpFilter({ ProID: 'p', quick: [], ...wishes, sheet: { ...emptyProblemFilterSheet, ...sheet } }, 'me')
const always = { OrderBy: 'CreateTime desc', ProID: 'p' }

it.each<[string, Parameters<typeof ask>[0], object]>([
  ['without filters only the project and the order are sent', {}, {}],
  [
    'chosen days are sent from 00:00:00 to 23:59:59',
    { Status: 3, sheet: { startTime: '2026-05-01', endTime: '2026-05-02', buildings: ['1#'] } },
    { Status: 3, BuildIDList: ['1#'], CreateStartTime: '2026-05-01 00:00:00', CreateEndTime: '2026-05-02 23:59:59' },
  ],
  [
    'a quick filter replaces the same filter of the sheet',
    { sheet: { CheckProblemType: 2 }, quick: [QUALITY_QUICK_FILTER] },
    { CheckProblemType: 1 },
  ],
  [
    'the quick filter for late problems includes only unrectified ones',
    { quick: [LATE_QUICK_FILTER, 1] },
    { IsOutDate: true, UnRectification: true, CreaterID: 'me' },
  ],
])('%s', (_name, wishes, fields) => expect(ask(wishes)).toEqual({ ...always, ...fields }))
