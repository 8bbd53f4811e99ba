import { NativeUtil } from '@/native'
import type { PeopleRequest, PersonRecord } from '@/services/people'
import { choose } from './choose'

export interface PeopleChoice extends Omit<PeopleRequest, 'type' | 'path' | 'checkerValue' | 'peopleArr'> {
  title: string
  /** Asks the server; without it the people on the phone are on offer, which works everywhere. */
  online?: boolean
  /** For a search among the accounts of a project: another one than the current. */
  pid?: string
}

/** Somebody chosen so far; forms keep no more than this. */
export type ChosenPerson = Pick<PersonRecord, 'id' | 'username'>

function ask(type: 'radio' | 'checkbox', { online, pid, ...wish }: PeopleChoice, chosen: readonly ChosenPerson[]) {
  const request: PeopleRequest = { ...wish, type, checkerValue: chosen.map(({ id }) => id), peopleArr: chosen }
  NativeUtil.session('peopleNews', JSON.stringify(request))
  return choose<PersonRecord[]>(online ? 'onlinePeopleSelect' : 'peopleSelect', { pid })
}

/** Lets the user choose several people, beginning with those chosen so far; null when nothing was submitted. */
export const choosePeople = ({ chosen = [], ...wish }: PeopleChoice & { chosen?: readonly ChosenPerson[] }) =>
  ask('checkbox', wish, chosen)

/** Lets the user choose one person; null when nobody was chosen. */
export async function choosePerson(wish: PeopleChoice): Promise<PersonRecord | null> {
  const [person] = await ask('radio', wish, []) ?? []
  return person ?? null
}
