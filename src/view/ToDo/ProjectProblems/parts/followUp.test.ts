import { expect, it } from 'vitest'
import { type JudgedProblem, STEP, type StepKind } from '@/services/checkProblems'
import { offeredSteps } from './steps'
import { emptySheet, LATE, problemsWith, QUALITY, type Wishes } from './wishes'

const { REPLY, COMMUNICATE, CLOSE, VOID, AGREE, DISAGREE } = STEP
const me = { ID: 'me', OrgModel: { id: 'firm', OrgType: 1 } }

it.each<[string, Partial<JudgedProblem>, StepKind[]]>([
  [
    'open, by its creator, who rectifies it',
    { Status: 1, CreaterID: 'me', RectificationID: 'me' },
    [REPLY, COMMUNICATE, CLOSE, VOID],
  ],
  ['open, by a colleague of the rectifier', { Status: 1, RectificationOrgID: 'firm' }, [REPLY, COMMUNICATE]],
  ['rectified, by its creator', { Status: 2, CreaterID: 'me' }, [COMMUNICATE]],
  ['rectified, by a colleague of the re-inspector', { Status: 2, RetestOrgID: 'firm' }, [COMMUNICATE, AGREE, DISAGREE]],
  ['unassigned, by its creator', { Status: 3, CreaterID: 'me' }, []],
  ['done, by all of its people', { Status: 200, CreaterID: 'me', RectificationID: 'me', RetestID: 'me' }, []],
])('what can be done to a problem that is %s', (_name, problem, kinds) => {
  expect(offeredSteps(problem as JudgedProblem, me)).toEqual(kinds)
})

const ask = ({ sheet, ...wishes }: Partial<Omit<Wishes, 'sheet'>> & { sheet?: Partial<Wishes['sheet']> }) =>
  problemsWith({ ProID: 'p', quick: [], ...wishes, sheet: { ...emptySheet, ...sheet } }, 'me')
const always = { OrderBy: 'CreateTime desc', ProID: 'p' }

it.each<[string, Parameters<typeof ask>[0], object]>([
  ['nothing chosen is nothing sent', {}, {}],
  [
    'days are whole days',
    { Status: 3, sheet: { startTime: '2026-05-01', endTime: '2026-05-02', buildings: ['1#'] } },
    { Status: 3, BuildIDList: ['1#'], CreateStartTime: '2026-05-01 00:00:00', CreateEndTime: '2026-05-02 23:59:59' },
  ],
  [
    'a quick filter goes before the sheet',
    { sheet: { CheckProblemType: 2 }, quick: [QUALITY] },
    { CheckProblemType: 1 },
  ],
  [
    'late ones still wait for somebody',
    { quick: [LATE, 1] },
    { IsOutDate: true, UnRectification: true, CreaterID: 'me' },
  ],
])('%s', (_name, wishes, fields) => expect(ask(wishes)).toEqual({ ...always, ...fields }))
