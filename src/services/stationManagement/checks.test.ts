/*
 * Checks how verdicts and measured values are joined to the check items of a station, and what is
 * taken from them for the server. The verdict tests follow entries from the stored list into the
 * items and back out through adding, removing and counting. The value tests build input lines from
 * targets and stored values, edit them as a user would and collect the result. The phone support
 * is imported ahead of the modules under test.
 */
import { expect, it } from 'vitest'
import '../../../tests/support/memoryPhone'
import {
  checkItemsOfServerRecord,
  addCheckItemVerdict,
  checkItemsWithVerdicts,
  removeCheckItemVerdict,
  verdictOfUser,
} from './constructions'
import { judgedItemsProgress } from './progress'
import type { ConstructionEntry, MeasuredValue, StationCheckItem, StationTarget } from './records'
import { checkItemsWithValues, checkItemsWithInputLines, addEmptyValueLine, collectMeasuredValues } from './values'

/**
 * Takes a day of one digit, since the date is padded with a fixed 0.
 */
const item = (id: string, day: number) =>
  ({
    SupervisorTypeCheckItemID: id,
    CheckItemName: `检查${id}`,
    CreateTime: `2026-01-0${day} 08:00:00`,
    SupervisorTypeID: 't',
    SupervisorTypeName: '浇筑',
  }) as StationCheckItem
/**
 * Stands for a passed item unless `more` says otherwise.
 */
const entry = (id: string, CreaterID: string, more: Partial<ConstructionEntry> = {}) =>
  ({ ...item(id, 9), CreaterID, IsComplete: 1, ImgList: [], ...more }) as ConstructionEntry
/**
 * Item b is the older one although it comes second, so the tests can tell sorting from the given
 * order.
 */
const [a, b] = [item('a', 2), item('b', 1)]
const me = { ID: 'me', UserName: '周敏' }
const finding = {
  IsComplete: 0 as const,
  ConstructionDescription: '',
  ImgList: [],
  SupervisorTypeID: 't',
  SupervisorTypeName: '浇筑',
}

// The entry for "gone" matches none of the items and must not create one.
it('a user sees his own verdict on an item, and taking it back leaves the verdicts of others', () => {
  const items = checkItemsWithVerdicts([a, b], [entry('a', 'other'), entry('gone', 'me')])
  expect(items.map((each) => each.SupervisorTypeCheckItemID)).toEqual(['b', 'a'])
  const judged = items[1]!
  expect(verdictOfUser(judged, 'me')).toBeNull()
  addCheckItemVerdict(judged, finding, me)
  // Puts the user's verdict between two others, so that finding and removing it can't rely on its
  // being first or last.
  judged.entries.push(entry('a', 'other'))
  expect(verdictOfUser(judged, 'me')).toBe(false)
  expect(judged.entries[1]).toMatchObject({ CheckItemName: '检查a', CreaterName: '周敏', IsComplete: 0 })
  // The verdict takes over the item's fields, but must not carry the item's own list of entries
  // along.
  expect(judged.entries[1]).not.toHaveProperty('entries')
  removeCheckItemVerdict(judged, 'me')
  expect([verdictOfUser(judged, 'me'), judged.entries.map(({ CreaterID }) => CreaterID)]).toEqual([
    null,
    ['other', 'other'],
  ])
})

// There are five entries, but two of them belong to item a, so four of the six items are judged.
it('an item judged by two people counts once in the progress', () => {
  const items = checkItemsWithVerdicts(
    'abcdef'.split('').map((id) => item(id, 1)),
    [...'abcd'].map((id) => entry(id, 'me')).concat(entry('a', 'other')),
  )
  expect(
    judgedItemsProgress(
      items.flatMap(({ entries }) => entries),
      items.length,
    ),
  ).toBe('4/6')
})

// Broken JSON and a list holding null both have to end as an empty file list instead of an error.
// Item b comes first because its entry is a day older than the first one of a.
it('a record from the server shows only judged items, with their files', () => {
  const Attachment = JSON.stringify([{ FileUrl: '/UploadFiles/a.jpg', category: 'camera' }])
  const [first, second] = checkItemsOfServerRecord([
    entry('a', 'me', { CreateTime: '2026-01-03 10:00:00', Attachment }),
    entry('b', 'me', { CreateTime: '2026-01-02 10:00:00', Attachment: '[{' }),
    entry('a', 'other', { Attachment: '[null]' }),
  ])
  expect([first!.SupervisorTypeCheckItemID, first!.entries[0]!.ImgList]).toEqual(['b', []])
  expect(second!.entries.map(({ ImgList }) => ImgList)).toEqual([
    [expect.objectContaining({ category: 'camera', source: expect.stringMatching(/^https.*a\.jpg/) })],
    [],
  ])
})

const target = (id: string, of: string, ObjIndex: number) =>
  ({
    SupervisorTypeTargetID: id,
    SupervisorTypeCheckItemID: of,
    TargetName: id,
    TargetUnit: 'mm',
    ObjIndex,
  }) as StationTarget
/**
 * The row ID joins target and index, such as "x0", so the test can see which stored row a sent
 * value belongs to.
 */
const value = (id: string, of: string, ObjIndex: number, TargetValue: string) =>
  ({ ...target(id, of, ObjIndex), TargetValue, SupervisorLogCheckDataID: `${id}${ObjIndex}` }) as MeasuredValue

it('measured values replace the empty line of their target, and are sent with their index among all lines', () => {
  const items = checkItemsWithInputLines(
    [a, b],
    [target('x', 'a', 0), target('y', 'a', 1), target('z', 'b', 0)],
    [value('x', 'a', 2, '7'), value('x', 'a', 0, '5')],
  )
  // Skips item b, which is older and therefore comes first.
  const [, lines] = items
  expect(lines!.lines.map(({ TargetName, TargetValue }) => [TargetName, TargetValue])).toEqual([
    ['x', '5'],
    ['y', undefined],
    ['x', '7'],
  ])
  addEmptyValueLine(lines!, lines!.lines[0]!)
  lines!.lines[0]!.TargetValue = '0'
  // A lone minus sign is no number, so this line is left out of the list, while the "0" above is a
  // real value and is sent.
  lines!.lines[2]!.TargetValue = '-'
  lines!.lines[3]!.TargetValue = '12.5'
  const { list, totol } = collectMeasuredValues(items)
  // Counts empty lines too: four of item a and one of item b. The index, in contrast, starts anew
  // in each item, and the lines left out keep their place, hence 0 and 3.
  expect(totol).toBe(5)
  expect(list.map(({ TargetValue, ObjIndex, SupervisorLogCheckDataID: id }) => [TargetValue, ObjIndex, id])).toEqual([
    ['0', 0, 'x0'],
    ['12.5', 3, null],
  ])
  // Without these fields the server couldn't tell what was measured.
  const measured = { SupervisorTypeTargetID: 'x', CheckItemName: '检查a', SupervisorTypeName: '浇筑' }
  expect(list).toMatchObject([measured, measured])
})

// The values arrive in reverse and have to come out by their `ObjIndex`. Item b has none and is
// dropped.
it('a record from the server shows only the items with values', () => {
  expect(checkItemsWithValues([a, b], [value('x', 'a', 1, '7'), value('x', 'a', 0, '5')])).toMatchObject([
    { CheckItemName: '检查a', lines: [{ TargetValue: '5' }, { TargetValue: '7' }] },
  ])
})
