import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { routePath } from '@/native/addresses'
import type { PeopleRequest, PersonRecord } from '@/services/people'
import { choose, isChooserOpen, type PageQuery } from './choose'

export interface PeopleChoiceOptions extends Omit<PeopleRequest, 'type' | 'peopleArr'> {
  title: string
  /**
   * Loads the people from the server. By default the picker offers those stored on the phone, which also works without
   * a network.
   */
  online?: boolean
  /** For `apiCode` 3: the project whose accounts are searched. By default the current one. */
  pid?: string
  /** The name of the event that brings the choice. By default a generated one. */
  event?: string
}

export type ChosenPerson = Pick<PersonRecord, 'id' | 'username'>

interface Chosen {
  chosen?: readonly ChosenPerson[]
}

/** Stores the request in the session storage, where the picker reads it. Returns the picker's route and query. */
export function storePeopleRequest(
  type: 'radio' | 'checkbox',
  { pid, ...fields }: Omit<PeopleChoiceOptions, 'event'>,
  peopleArr?: readonly ChosenPerson[],
) {
  const path = routePath(shell.views.current().address)
  const request: PeopleRequest = { path, ...fields, type, peopleArr }
  NativeUtil.session('peopleNews', JSON.stringify(request))
  return [fields.online ? 'onlinePeopleSelect' : 'peopleSelect', { pid } satisfies PageQuery] as const
}

/** Returns the people whom the user has just chosen, and removes them from the session storage. */
export function takeChosenPeople(): PersonRecord[] {
  const people = NativeUtil.session<PersonRecord[] | string>('selectPeopleArr') ?? []
  NativeUtil.session('selectPeopleArr', null)
  return typeof people === 'string' ? (JSON.parse(people) as PersonRecord[]) : people
}

async function answerOf(request: () => ReturnType<typeof storePeopleRequest>, event?: string) {
  // A second request would replace the first one, which the open picker may not have read yet.
  if (isChooserOpen()) return null
  const [route, query] = request()
  return (await choose(route, query, event)) === null ? null : takeChosenPeople()
}

/**
 * Lets the user choose several people, with those in `chosen` ticked at first. Returns null if he leaves without
 * submitting, or if another chooser is open.
 */
export const choosePeople = ({ chosen = [], event, ...fields }: PeopleChoiceOptions & Chosen) =>
  answerOf(() => storePeopleRequest('checkbox', { ...fields, checkerValue: chosen.map(({ id }) => id) }, chosen), event)

/**
 * Lets the user choose one person. Returns null if he chooses none, or if another chooser is open. `chosen` is stored
 * with the request, but the picker doesn't mark these people.
 */
export async function choosePerson({
  chosen,
  event,
  ...fields
}: PeopleChoiceOptions & Chosen): Promise<PersonRecord | null> {
  const [person] = (await answerOf(() => storePeopleRequest('radio', fields, chosen), event)) ?? []
  return person ?? null
}
