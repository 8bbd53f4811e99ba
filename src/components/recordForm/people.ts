import { type ChosenPerson, choosePeople, choosePerson, type PeopleChoice } from '@/components/choosePeople'

type Text = string | null

/** Records keep several people as two texts: ids and names, each joined with commas, in the same order. */
export function splitPeople(ids?: Text, names?: Text): ChosenPerson[] {
  const usernames = (names ?? '').split(',')
  return (ids ?? '')
    .split(',')
    .filter(Boolean)
    .map((id, index) => ({ id, username: usernames[index] ?? '' }))
}

/** A name with a comma of its own would pass its end on to the next person. */
export const joinPeople = (people: readonly ChosenPerson[]): [ids: string, names: string] => [
  people.map(({ id }) => id).join(),
  people.map(({ username }) => username.replaceAll(',', '，')).join(),
]

/** "周敏,陈立群 2人" */
export const countedPeople = (ids?: Text, names?: Text) => `${names ?? ''} ${splitPeople(ids, names).length}人`.trim()

type OnePerson<Part extends string> = Record<`${Part}ID` | `${Part}Name`, Text> & { [Field in `${Part}OrgID`]?: Text }

/** Lets the user choose the person whom a record names in the fields that begin with `part`. */
export async function choosePersonOf<Part extends string>(values: OnePerson<Part>, part: Part, wish: PeopleChoice) {
  const person = await choosePerson(wish)
  if (!person) return
  const { id, username, OrgID = '' } = person
  Object.assign(values, {
    [`${part}ID`]: id,
    [`${part}Name`]: username,
    ...(`${part}OrgID` in values && { [`${part}OrgID`]: OrgID }),
  })
}

type SeveralPeople<Part extends string> = Record<`${Part}AccountStr` | `${Part}AccountNameStr`, Text>

/** The same for several: "Cc" for those whom a record is copied to. */
export async function choosePeopleOf<Part extends string>(values: SeveralPeople<Part>, part: Part, wish: PeopleChoice) {
  const [ids, names] = [`${part}AccountStr`, `${part}AccountNameStr`] as const
  const people = await choosePeople({ ...wish, chosen: splitPeople(values[ids], values[names]) })
  if (!people) return
  const [joinedIds, joinedNames] = joinPeople(people)
  Object.assign(values, { [ids]: joinedIds, [names]: joinedNames })
}
