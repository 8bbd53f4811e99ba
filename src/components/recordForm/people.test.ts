import { expect, it } from 'vitest'
import { peopleNamesWithCount, peopleToTexts, peopleFromTexts } from '.'

it.each([
  ['two people', 'a,b', '周敏,陈立群', '周敏,陈立群 2人'],
  ['empty texts', '', '', '0人'],
  ['null', null, null, '0人'],
])('counts the people of a record that holds %s', (_, ids, names, text) => {
  expect(peopleNamesWithCount(ids, names)).toBe(text)
  expect(
    peopleFromTexts(ids, names)
      .map(({ username }) => username)
      .join(),
  ).toBe(names ?? '')
})

it("a comma in a person's name leaves the names of the others intact", () => {
  const people = [
    { id: 'a', username: '王敏（土建,安装）' },
    { id: 'b', username: '陈立群' },
  ]
  expect(peopleFromTexts(...peopleToTexts(people))[1]).toEqual(people[1])
})
