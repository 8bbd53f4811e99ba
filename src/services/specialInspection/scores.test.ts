/*
 * Checks the scoring of special inspections, from the tree of check items up to the score of a
 * whole batch. The class totals go through `treeOf`, which turns short nested tuples into rows,
 * builds the tree, writes the results into its leaves and sums up the deductions before
 * `inspectionClassScore` reads it. The other tests mostly call the functions directly with small
 * handmade records. An expected class total is a number where three decimals hold it exactly, and
 * a text where it had to be rounded.
 */
import { expect, it } from 'vitest'
import type { InspectionClassState, InspectionItem } from './records'
import {
  type CheckItemNode,
  checkItemTree,
  inspectionClassScore,
  compositeBatchScore,
  hasItemResult,
  applyResultsToCheckItems,
  checkItemsToScore,
  scoreMeasurement,
  sumUpDeductions,
} from './scores'

type Result = Pick<CheckItemNode, 'IsQualified' | 'Deduction' | 'Score'>
/** A check item with its name, its full points and its result. */
type Leaf = [name: string, score: number, result?: Result]
/**
 * The second element tells the two forms apart: a number makes a leaf, an array makes a group,
 * which may hold further groups.
 */
type Part = Leaf | [name: string, parts: Part[]]
/**
 * With types 1, 3 and 5 `checkItemTree` replaces `score` by the sum of the parts, so it matters
 * only for the other types.
 */
interface Top {
  weight?: number
  score?: number
  parts: Part[]
}

const PASSED = { IsQualified: true, Deduction: 0 }
/**
 * With type 6 the same number counts as awarded points: `less(4)` on an item of 10 leaves 6 with
 * type 1, but earns 4 with type 6.
 */
const less = (Deduction: number): Result => ({ IsQualified: false, Deduction })

/**
 * Returns a tree that is ready for `inspectionClassScore`. The row's position serves as its ID and
 * as the seconds of its creation time, so parents are older than their parts, and one tree can
 * have at most 60 rows.
 */
function treeOf(tops: Top[], type: number): CheckItemNode[] {
  const rows: InspectionItem[] = []
  const results = new Map<string, Result>()
  const add = (CheckItemName: string, ParentID: string, Score: number, Weights = 0) => {
    const InspectionCheckItemID = `${rows.length}`
    rows.push({
      InspectionCheckItemID,
      CheckItemName,
      ParentID,
      Score,
      Weights,
      InspectionTemplateChildID: '',
      TopID: '',
      Level: 1,
      DeductionType: 1,
      DeductionOptionJson: '',
      CreateTime: `2026-01-01 00:00:${String(rows.length).padStart(2, '0')}`,
    })
    return InspectionCheckItemID
  }
  const addPart = ([name, content, result]: Part, parent: string) => {
    // A group gets 0 points of its own, which `sumUpDeductions` takes as no limit unless the
    // scoring type adds up the points of its items.
    const id = add(name, parent, Array.isArray(content) ? 0 : content)
    if (Array.isArray(content)) for (const part of content) addPart(part, id)
    else if (result) results.set(id, result)
  }
  for (const { weight, score = 0, parts } of tops) {
    const id = add('top', '', score, weight)
    for (const part of parts) addPart(part, id)
  }
  // The rows are handed over in reverse, so the tree comes out right only if `checkItemTree` sorts
  // them by creation time.
  const tree = checkItemTree(rows.reverse(), type)
  // Leaves without a result stay as they are, because `Object.assign` ignores undefined.
  for (const leaf of checkItemsToScore(tree)) Object.assign(leaf, results.get(leaf.obj.InspectionCheckItemID))
  // Has to follow the results, since the groups and tops get their deductions from the leaves.
  // Types 2 and 4 read those of the tops.
  sumUpDeductions(tree)
  return tree
}

const usual: Top[] = [
  {
    weight: 60,
    score: 20,
    parts: [
      ['a1', 10, PASSED],
      ['a2', 10, less(4)],
    ],
  },
  {
    weight: 40,
    score: 10,
    parts: [
      ['b1', 5, less(7)],
      ['b2', 5],
    ],
  },
]

const UNTOUCHED: Top = { weight: 90, score: 10, parts: [['x', 10]] }

/**
 * The floor's score of 0 is left out together with its 10 full points: 10.44 of 15 gives 69.6,
 * whereas 10.44 of 25 would give 41.76.
 */
const MEASURED_AGAIN = [
  {
    parts: [
      ['wall', 15, { Score: 10.44 }],
      ['floor', 10, { Score: 0 }],
    ],
  },
] satisfies Top[]

/**
 * Type 3 looks only at the nodes right below the tops. The group has a deduction of 0 and no
 * `IsQualified`, so it isn't judged, and neither is g. What remains is 3 + 5 + 4 of 5 + 8 + 4
 * points, or 12 / 17 = 70.588 percent.
 */
const WITH_GROUP = [
  {
    parts: [
      [
        'group',
        [
          ['c1', 6, PASSED],
          ['c2', 9, PASSED],
        ],
      ],
      ['d', 5, less(2)],
      ['e', 8, less(3)],
      ['f', 4, PASSED],
      ['g', 10],
    ],
  },
] satisfies Top[]

// Traced for `usual`: type 1 keeps 16 of 20 points in the first top and 0 of 5 in the second, so
// (0.8 × 60 + 0 × 40) / 100 gives 48 percent. Type 2 has 16 and 3 points left, so 9.6 + 1.2 =
// 10.8, as a text because the binary sum falls just short of it. Type 3 keeps 16 of 25 judged
// points, type 4 has 30 - 11 left. Type 6 awards 14 of 20 and, capped, 5 of 5, so 42 + 40 = 82.
it.each<[name: string, type: number, tops: Top[], total: number | string | null]>([
  ['the weighted shares of two tops', 1, usual, 48],
  ['what two tops have left, by weight', 2, usual, '10.800'],
  ['the share of all items', 3, usual, 64],
  ['what all tops have left', 4, usual, 19],
  ['awarded points, up to the full ones', 6, usual, 82],
  [
    'measured points',
    5,
    [
      {
        parts: [
          ['m1', 10, { Score: 8.5 }],
          ['m2', 10],
        ],
      },
    ],
    85,
  ],
  ["a measurement without a single good point, which doesn't count", 5, MEASURED_AGAIN, 69.6],
  ["a group that has lost nothing, which doesn't count", 3, WITH_GROUP, '70.588'],
  ["tops without a result, which don't count", 1, [usual[0]!, UNTOUCHED], 80],
  ["tops without a result, which don't count, by weight", 2, [usual[0]!, UNTOUCHED], 9.6],
  ["tops without a result, which don't count, by the points left", 4, [usual[0]!, UNTOUCHED], 16],
  [
    'a result below the second group of a top',
    4,
    [
      {
        score: 9,
        parts: [
          ['one', [['x', 5]]],
          ['two', [['y', 4, less(1)]]],
        ],
      },
    ],
    8,
  ],
  ['an item at the top that has no others below it', 1, [{ weight: 10, score: 10, parts: [] }], null],
  [
    'what the machine holds as a little less than a half',
    4,
    [{ score: 1.0005, parts: [['x', 1.0005, PASSED]] }],
    '1.000',
  ],
  ['an item without a result', 3, [{ parts: [['x', 10]] }], null],
  ['an item that has lost all its points', 4, [{ score: 5, parts: [['x', 5, less(5)]] }], null],
  ['a class of an unknown type', 7, usual, null],
])('a class total of %s (type %i)', (_, type, tops, total) => {
  expect(inspectionClassScore(treeOf(tops, type), type)).toBe(total)
})

// The items lose 9 + 2 = 11 points; a single item isn't capped at its own 4. With type 2 the group
// has 0 points and so no limit, and the top's 12 aren't reached. With type 1 group and top both
// get 4 + 4 = 8 points, which cap the 11.
it('a group loses no more points than it has, unless it names no points of its own', () => {
  const [top] = treeOf(
    [
      {
        score: 12,
        parts: [
          [
            'group',
            [
              ['a', 4, less(9)],
              ['b', 4, less(2)],
            ],
          ],
        ],
      },
    ],
    2,
  )
  expect([top!.children[0]!.Deduction, top!.Deduction]).toEqual([11, 11])
  const [added] = treeOf(
    [
      {
        parts: [
          [
            'group',
            [
              ['a', 4, less(9)],
              ['b', 4, less(2)],
            ],
          ],
        ],
      },
    ],
    1,
  )
  expect([added!.obj.Score, added!.children[0]!.Deduction, added!.Deduction]).toEqual([8, 8, 8])
})

const item = (id: string, ParentID: string, minute: number, fields: Partial<InspectionItem> = {}) =>
  ({
    InspectionCheckItemID: id,
    CheckItemName: id,
    ParentID,
    CreateTime: `2026/01/01 08:0${minute}:00`,
    ...fields,
  }) as InspectionItem

// The sorted order is late, a, c, b. When "late" is placed, its parent b isn't in the tree yet, so
// it goes to the top and takes index 0, which leaves 1 for a.
it('items are sorted by their time of creation; an item older than its parent becomes a top item', () => {
  const tree = checkItemTree([item('b', 'a', 3), item('c', 'a', 2), item('a', '', 1), item('late', 'b', 0)], 1)
  expect(
    tree.map(({ title, children }) => [title, ...children.map((child) => `${child.index} ${child.title}`)]),
  ).toEqual([['late'], ['a', '1-0 c', '1-1 b']])
})

it('options show the points that they deduct or award', () => {
  const row = item('a', '', 1, { DeductionType: 2, DeductionOptionJson: '[{"key":"严重","value":5}]' })
  const textOf = (type: number) => checkItemTree([row], type)[0]!.obj.DeductionOptionJson
  expect([textOf(1), textOf(6)]).toMatchObject([[{ text: '严重 (-5)' }], [{ text: '严重 (5)' }]])
})

// Two judgements name item a, and the later one in the list wins, even though it deducts less. The
// photo of "other" must not show up, since photos are matched by the ID of the measurement and not
// by the item.
it('an item gets its last result, and a measured item its photos', () => {
  const rows = [item('top', '', 0), item('a', 'top', 1), item('b', 'top', 2)]
  const measurement = {
    InspectionBatchDetailID: 'm',
    InspectionCheckItemID: 'a',
    Total: 20,
    Burst: 3,
    Score: 8.5,
    IsRecord: true,
  }
  const results = {
    InspectionBatchDetailList: [3, 0].map((Deduction) => ({
      InspectionBatchDetailID: `d${Deduction}`,
      InspectionCheckItemID: 'a',
      IsQualified: !Deduction,
      Deduction,
    })),
    InspectionBatchMeasureDetailList: [measurement],
    InspectionBatchMeasureImgList: [
      { FileUrl: 'x', Number: 0, BusinessID: 'm' },
      { FileUrl: 'y', Number: 0, BusinessID: 'other' },
    ],
  }
  const itemsOf = (type: number) => {
    // Builds a new tree for each call, so that judgements from type 1 can't leak into the check of
    // type 5.
    const tree = checkItemTree(rows, type)
    applyResultsToCheckItems(tree, type, results)
    return checkItemsToScore(tree)
  }
  expect(itemsOf(1)[0]).toMatchObject({ IsQualified: true, Deduction: 0, InspectionBatchDetailID: 'd0' })
  expect(itemsOf(5)[0]).toMatchObject({
    Total: 20,
    Burst: 3,
    Score: 8.5,
    Imgs: [{ FileUrl: 'x' }],
    obj: { Points: 20 },
  })
  expect(itemsOf(5).map(hasItemResult)).toEqual([true, false])
})

// The score comes from the rounded pass rate: 16 of 23 points give 69.57%, and 69.57 × 15 / 100 =
// 10.4355 becomes 10.44, where the exact share would give 10.43. Without a count or a burst entry
// both results are the number 0, not a text.
it.each([
  [20, 3, 10, '85.00', '8.50'],
  [3, 1, 5, '66.67', '3.33'],
  [7, 2, 8, '71.43', '5.71'],
  [23, 7, 15, '69.57', '10.44'],
  [17, 3, 10, '82.35', '8.24'],
  [160, 63, 10, '60.63', '6.06'],
  ['10', '12', 5, '0.00', '0.00'],
  ['10.9', 0, 5, '100.00', '5.00'],
  [10, '', 5, 0, 0],
  ['', 0, 5, 0, 0],
])('%s points, %s out of tolerance, full score %i: %s%%, score %s', (count, burst, full, passRate, actualScore) => {
  expect(scoreMeasurement(count, burst, full)).toMatchObject({ passRate, actualScore })
})

it('entered numbers are cut to whole ones, and no more points are out of tolerance than were measured', () => {
  expect(scoreMeasurement('10.9', '12')).toMatchObject({ count: 10, burst: 10 })
})

const submitted = (Weights: number | null, TotalScore: number | string): InspectionClassState => ({
  Status: 2,
  Weights,
  TotalScore,
})

// Only submitted classes count: 60 × 90% + 40 × 80% = 86, less 1.5 makes 84.500. A class without a
// weight adds nothing, and an empty adjustment counts as 0. In the last row 30.0005 has to round
// up, unlike the class totals, which round the binary value.
it.each<[string, InspectionClassState[], number | string | null]>([
  ['84.500', [submitted(60, 90), submitted(40, 80), { Status: 1, Weights: 30, TotalScore: 100 }], -1.5],
  ['69.443', [submitted(40, '69.600'), submitted(60, 70.588)], '-0.75'],
  ['54.000', [submitted(60, 90), submitted(null, 80)], ''],
  ['30.001', [submitted(50, 60.001)], ''],
])('the composite score of the submitted classes is %s', (score, states, FractionalFloating) => {
  expect(compositeBatchScore({ Status: 1, FractionalFloating }, states)).toBe(score)
})

// The submitted class would give 54 but is ignored: 70.193 - 0.75 = 69.443.
it("the composite score of a finished batch comes from the server's score", () => {
  expect(compositeBatchScore({ Status: 2, TotalScore: 70.193, FractionalFloating: -0.75 }, [submitted(60, 90)])).toBe(
    '69.443',
  )
})
