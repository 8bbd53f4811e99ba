import { expect, it } from 'vitest'
import {
  type ActingUser,
  allowedOfflineProblemSteps,
  allowedProblemSteps,
  PROBLEM_STEP,
  type ProblemStepKind,
} from './actions'

const { COMMUNICATE, REPLY, AGREE, DISAGREE, VOID, CLOSE, ASSIGN, TRANSFER, CHANGE_DEADLINE } = PROBLEM_STEP

const problem = {
  CreaterID: 'creator',
  RectificationID: 'rectifier',
  RectificationOrgID: 'builders',
  RetestID: 'retester',
  RetestOrgID: 'supervisors',
}
const person = (ID: string, id: string, OrgType: number): ActingUser => ({ ID, OrgModel: { id, OrgType } })
const people = {
  creator: person('creator', 'elsewhere', 4),
  rectifier: person('rectifier', 'elsewhere', 1),
  'colleague of the rectifier': person('x', 'builders', 1),
  retester: person('retester', 'elsewhere', 4),
  'colleague of the retester': person('x', 'supervisors', 4),
  owner: person('x', 'owner', 3),
  'person liable': person('liable', 'elsewhere', 1),
  stranger: person('x', 'elsewhere', 1),
}

it.each<[number, keyof typeof people, ProblemStepKind[]]>([
  [1, 'creator', [COMMUNICATE, TRANSFER, VOID, CHANGE_DEADLINE]],
  [1, 'rectifier', [REPLY, COMMUNICATE]],
  [1, 'colleague of the rectifier', [REPLY, COMMUNICATE, TRANSFER]],
  [1, 'retester', [COMMUNICATE]],
  [1, 'owner', [COMMUNICATE, VOID, CLOSE]],
  [2, 'creator', [AGREE, DISAGREE, COMMUNICATE, VOID, CHANGE_DEADLINE]],
  [2, 'rectifier', [COMMUNICATE]],
  [2, 'colleague of the rectifier', [COMMUNICATE]],
  [2, 'retester', [AGREE, DISAGREE, COMMUNICATE]],
  [2, 'colleague of the retester', [AGREE, DISAGREE, COMMUNICATE]],
  [2, 'owner', [COMMUNICATE, VOID, CLOSE]],
  [3, 'creator', [ASSIGN, COMMUNICATE, VOID, CHANGE_DEADLINE]],
  [3, 'owner', [ASSIGN, COMMUNICATE, VOID, CLOSE]],
  [3, 'person liable', [ASSIGN, COMMUNICATE]],
  [3, 'stranger', [COMMUNICATE]],
])('in status %i the %s may take exactly the steps %j', (Status, who, steps) => {
  expect(allowedProblemSteps({ ...problem, Status }, people[who], 'liable')).toEqual(steps)
})

it.each([8, 9, 200, 255])('a finished problem (status %i) allows no user any step', (Status) => {
  for (const user of Object.values(people))
    expect(allowedProblemSteps({ ...problem, Status }, user, 'liable')).toEqual([])
})

it('a problem without assigned people allows a stranger nothing but messages', () => {
  const bare = { CreaterID: 'creator', Status: 2 }
  expect(allowedProblemSteps(bare, people.stranger)).toEqual([COMMUNICATE])
})

it('without a network only steps that can be sent later are allowed', () => {
  expect(allowedOfflineProblemSteps({ ...problem, Status: 2 }, people.creator)).toEqual([
    AGREE,
    DISAGREE,
    COMMUNICATE,
    VOID,
  ])
})
