import { type ChosenPerson, choosePeople, choosePerson, type PeopleChoiceOptions } from '@/components/choosePeople'

type Text = string | null

/**
 * Returns the people of a record. Records store them as two texts, ids and names, each joined by commas in the same
 * order.
 */
export function peopleFromTexts(ids?: Text, names?: Text): ChosenPerson[] {
  const usernames = (names ?? '').split(',')
  return (ids ?? '')
    .split(',')
    .filter(Boolean)
    .map((id, index) => ({ id, username: usernames[index] ?? '' }))
}

/** Joins people into the two texts of a record. Replaces the commas in names, since commas separate the people. */
export const peopleToTexts = (people: readonly ChosenPerson[]): [ids: string, names: string] => [
  people.map(({ id }) => id).join(),
  people.map(({ username }) => username.replaceAll(',', '，')).join(),
]

/** Returns the names of the people, and their number: "周敏,陈立群 2人". */
export const peopleNamesWithCount = (ids?: Text, names?: Text) =>
  `${names ?? ''} ${peopleFromTexts(ids, names).length}人`.trim()

type OnePerson<Part extends string> = Record<`${Part}ID` | `${Part}Name`, Text> & { [Field in `${Part}OrgID`]?: Text }

/**
 * Lets the user choose a person, and stores the choice in the fields that begin with `part`: "Retest" sets `RetestID`,
 * `RetestName` and, if the values have it, `RetestOrgID`. Returns false if he chooses nobody.
 */
export async function choosePersonForFields<Part extends string>(
  values: OnePerson<Part>,
  part: Part,
  wish: PeopleChoiceOptions,
) {
  const person = await choosePerson(wish)
  if (!person) return false
  const { id, username, OrgID = '' } = person
  Object.assign(values, {
    [`${part}ID`]: id,
    [`${part}Name`]: username,
    ...(`${part}OrgID` in values && { [`${part}OrgID`]: OrgID }),
  })
  return true
}

type SeveralPeople<Part extends string> = Record<`${Part}AccountStr` | `${Part}AccountNameStr`, Text>

/**
 * Lets the user choose several people, and stores them in the fields that begin with `part`: "Cc" sets `CcAccountStr`
 * and `CcAccountNameStr`.
 */
export async function choosePeopleForFields<Part extends string>(
  values: SeveralPeople<Part>,
  part: Part,
  wish: PeopleChoiceOptions,
) {
  const [ids, names] = [`${part}AccountStr`, `${part}AccountNameStr`] as const
  const people = await choosePeople({ ...wish, chosen: peopleFromTexts(values[ids], values[names]) })
  if (!people) return
  const [joinedIds, joinedNames] = peopleToTexts(people)
  Object.assign(values, { [ids]: joinedIds, [names]: joinedNames })
}
