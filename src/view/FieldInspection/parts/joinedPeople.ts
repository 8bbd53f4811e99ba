import type { ChosenPerson } from '@/components/choosePeople'

/** Records keep several people as two texts: ids and names, each joined with commas, in the same order. */
export function splitPeople(ids: string, names: string): ChosenPerson[] {
  const usernames = names.split(',')
  return ids.split(',').filter(Boolean).map((id, index) => ({ id, username: usernames[index] ?? '' }))
}

export const joinPeople = (people: readonly ChosenPerson[]): [ids: string, names: string] =>
  [people.map(({ id }) => id).join(), people.map(({ username }) => username).join()]

/** "周敏,陈立群 2人" */
export const countedPeople = (ids = '', names = '') => `${names} ${splitPeople(ids, names).length}人`.trim()
