import { expect, it } from 'vitest'
import type { MaterialTrack } from './records'
import { type MaterialStepName, findMaterialStepsOpenTo } from './rules'

const actors = {
  receiver: { OrgModel: { id: 'receiver', OrgType: 1 } },
  supervisor: { OrgModel: { id: 'supervisor', OrgType: 4 } },
  acceptor: { OrgModel: { id: 'acceptor', OrgType: 3 } },
  owner: { OrgModel: { id: 'elsewhere', OrgType: 3 } },
  stranger: { OrgModel: { id: 'elsewhere', OrgType: 5 } },
}
type Actor = keyof typeof actors

const record = {
  Status: 1,
  IsAcceptance: true,
  IsInspection: false,
  InspectionStatus: null,
  IsPullSuccess: 0,
  RecipientOrgID: 'receiver',
  SupervisorOrgID: 'supervisor',
  ConstructionOrgID: 'acceptor',
}
const track = (MaterialAcceptanceType: number) => ({ TrackingModel: { MaterialAcceptanceType } }) as MaterialTrack
const stepsOf = (actor: Actor, fields: Partial<typeof record> | { InspectionStatus: number }, ...kinds: number[]) =>
  findMaterialStepsOpenTo({ ...record, ...fields }, kinds.map(track), actors[actor])

const verdicts: MaterialStepName[] = ['accept', 'failWithExit', 'failWithDowngrade']

// `switchTest` isn't listed: here the owner and the supervisor can always take it.
it.each<[Status: number, steps: Partial<Record<Actor, MaterialStepName[]>>]>([
  [1, { receiver: ['confirmArrival', 'edit'], acceptor: ['edit', 'cancel'], owner: ['edit', 'cancel'] }],
  [2, { supervisor: ['passFirst', 'failFirst', 'sendBack'], acceptor: ['edit', 'cancel'], owner: ['edit', 'cancel'] }],
  [3, { acceptor: [...verdicts, 'sendBack', 'cancel'], owner: [...verdicts, 'cancel'] }],
  [4, {}],
  [5, {}],
  [6, { acceptor: ['agreeToExit', 'downgrade', 'cancel'], owner: ['agreeToExit', 'downgrade', 'cancel'] }],
  [7, { receiver: ['supplyAgain'] }],
  [8, {}],
  [255, {}],
])('at status %i each party has its own steps', (Status, steps) => {
  const testers: Actor[] = ['supervisor', 'acceptor', 'owner']
  const expected = (actor: Actor) => [...(steps[actor] ?? []), ...(testers.includes(actor) ? ['switchTest'] : [])]
  const parties = Object.keys(actors) as Actor[]
  expect(parties.map((actor) => [actor, stepsOf(actor, { Status })])).toEqual(
    parties.map((actor) => [actor, expected(actor)]),
  )
})

it.each<[string, Actor, object, number[], MaterialStepName[]]>([
  [
    'the supervisor makes the final decision if the owner does not accept the batch',
    'supervisor',
    { Status: 2, IsAcceptance: false },
    [],
    ['passFinally', 'failFinally', 'sendBack', 'switchTest'],
  ],
  [
    'a batch whose IsPullSuccess is 1 can not be voided',
    'owner',
    { Status: 6, IsPullSuccess: 1 },
    [],
    ['agreeToExit', 'downgrade', 'switchTest'],
  ],
  [
    'a batch whose IsPullSuccess is unknown can not be voided',
    'owner',
    { Status: 1, IsPullSuccess: null },
    [],
    ['edit', 'switchTest'],
  ],
  [
    'the first test of an accepted batch still gets its result',
    'supervisor',
    { Status: 4, IsInspection: true, InspectionStatus: 1 },
    [],
    ['passTest', 'repeatTest', 'failTest', 'switchTest'],
  ],
  [
    'a second laboratory test can not be repeated',
    'acceptor',
    { Status: 4, IsInspection: true, InspectionStatus: 4 },
    [9],
    ['passTest', 'failTest'],
  ],
  [
    'no result can be entered for a laboratory test that is not required',
    'acceptor',
    { Status: 4, InspectionStatus: 1 },
    [],
    ['switchTest'],
  ],
  [
    'the owner side can not enter a test result unless its organisation accepts the batch',
    'owner',
    { Status: 4, IsInspection: true, InspectionStatus: 1 },
    [],
    ['switchTest'],
  ],
])('%s', (_case, actor, fields, kinds, steps) => {
  expect(stepsOf(actor, fields, ...kinds)).toEqual(steps)
})

it('a user without an organisation can not act for parties that the record does not name', () => {
  const nameless = { ...record, RecipientOrgID: '', SupervisorOrgID: null, ConstructionOrgID: null }
  expect(findMaterialStepsOpenTo(nameless, [], { OrgModel: { id: '', OrgType: 1 } })).toEqual([])
})
