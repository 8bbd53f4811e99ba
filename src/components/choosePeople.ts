import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { routePath } from '@/native/addresses'
import type { PeopleRequest, PersonRecord } from '@/services/people'
import { choose, isChoosing, type Query } from './choose'

export interface PeopleChoice extends Omit<PeopleRequest, 'type' | 'peopleArr'> {
  title: string
  /** Asks the server; without it the people on the phone are on offer, which works everywhere. */
  online?: boolean
  /** For a search among the accounts of a project: another one than the current. */
  pid?: string
  /** The name of the event that brings the answer, where others count on it. */
  event?: string
}

/** Somebody chosen so far; forms keep no more than this. */
export type ChosenPerson = Pick<PersonRecord, 'id' | 'username'>

interface Chosen {
  chosen?: readonly ChosenPerson[]
}

/** Leaves the request where the picker looks for it, and answers where that picker is. */
export function requestPeople(
  type: 'radio' | 'checkbox',
  { pid, ...fields }: Omit<PeopleChoice, 'event'>,
  peopleArr?: readonly ChosenPerson[],
) {
  const path = routePath(shell.views.current().address)
  const request: PeopleRequest = { path, ...fields, type, peopleArr }
  NativeUtil.session('peopleNews', JSON.stringify(request))
  return [fields.online ? 'onlinePeopleSelect' : 'peopleSelect', { pid } satisfies Query] as const
}

/** The people whom the picker has just answered. */
export function takePeople(): PersonRecord[] {
  const people = NativeUtil.session<PersonRecord[] | string>('selectPeopleArr') ?? []
  NativeUtil.session('selectPeopleArr', null)
  return typeof people === 'string' ? (JSON.parse(people) as PersonRecord[]) : people
}

async function answerOf(request: () => ReturnType<typeof requestPeople>, event?: string) {
  // The open picker may not have read its own request yet.
  if (isChoosing()) return null
  const [route, query] = request()
  return (await choose(route, query, event)) === null ? null : takePeople()
}

/** Lets the user choose several people, beginning with those chosen so far; null when nothing was submitted. */
export const choosePeople = ({ chosen = [], event, ...wish }: PeopleChoice & Chosen) =>
  answerOf(() => requestPeople('checkbox', { ...wish, checkerValue: chosen.map(({ id }) => id) }, chosen), event)

/** Lets the user choose one person; null when nobody was chosen. The picker gets to know whom the opener has already. */
export async function choosePerson({ chosen, event, ...wish }: PeopleChoice & Chosen): Promise<PersonRecord | null> {
  const [person] = (await answerOf(() => requestPeople('radio', wish, chosen), event)) ?? []
  return person ?? null
}
