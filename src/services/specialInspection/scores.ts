import type { TreeNode } from '@/utils'
import { sortedByCreateTime } from '@/utils/dates'
import { roundedText, productOfDecimals, sumOfDecimals } from '@/utils/decimals'
import { groupBy } from '@/utils/lists'
import type {
  ClassResults,
  InspectionClassState,
  DeductionOption,
  InspectionBatchModel,
  InspectionItem,
  InspectionMeasurePhoto,
} from './records'

// The phone and the sample server share this module, so it must not import code that only one of them can run.

export const INSPECTION_BATCH_STATUS = { OPEN: 1, FINISHED: 2 } as const
export const INSPECTION_CLASS_STATUS = { OPEN: 1, SUBMITTED: 2 } as const

/** Scoring type in which items are measured at many points, and scored by the share of points within tolerance. */
export const MEASURED_SCORING_TYPE = 5
/** Scoring type in which the inspector awards points to items, instead of deducting them. */
export const AWARDED_SCORING_TYPE = 6

export const DEDUCTION_TYPE = { TYPED: 1, CHOSEN: 2 } as const

export interface ScoredCheckItem extends Omit<InspectionItem, 'DeductionOptionJson'> {
  DeductionOptionJson: string | DeductionOption[]
  /** Whether the page shows the items of the group. */
  expand: boolean
  /** Number of points in the last measurement. */
  Points?: number
}

/** A check item, or a group of items, with its result. */
export interface CheckItemNode extends TreeNode<ScoredCheckItem> {
  IsQualified?: boolean
  /** The deducted points, or with scoring type 6 the awarded ones. `sumUpDeductions` sets those of a group. */
  Deduction?: number | null
  InspectionBatchDetailID?: string
  Total?: number
  Burst?: number
  /** The score from a measurement. */
  Score?: number | null
  Imgs?: Pick<InspectionMeasurePhoto, 'FileUrl' | 'Number'>[]
  ProblemNumber?: number | null
}

type Value = number | string | null | undefined

const numberOf = (value: Value) => Number.parseFloat(String(value)) || 0

const sumOf = <Row>(rows: readonly Row[], value: (row: Row) => Value) =>
  rows.reduce((sum, row) => sum + numberOf(value(row)), 0)

function optionsIn(json: string, scoringType: number): DeductionOption[] {
  const sign = scoringType === AWARDED_SCORING_TYPE ? '' : '-'
  try {
    return (JSON.parse(json) as DeductionOption[]).map((option) => ({
      ...option,
      text: `${option.key} (${sign}${option.value})`,
    }))
  } catch {
    // Offers no options when the text is no valid list.
    return []
  }
}

function treeItem(row: InspectionItem, scoringType: number): ScoredCheckItem {
  const { DeductionType, DeductionOptionJson: json } = row
  const hasOptions = DeductionType === DEDUCTION_TYPE.CHOSEN && json
  return { ...row, expand: true, DeductionOptionJson: hasOptions ? optionsIn(json, scoringType) : json }
}

/** Scoring types in which a group has the points of all its items together. */
const TYPES_WITH_SUMS: readonly number[] = [1, 3, MEASURED_SCORING_TYPE]

function addUpPoints(nodes: readonly CheckItemNode[]) {
  for (const { children, obj } of nodes) {
    if (!children.length) continue
    addUpPoints(children)
    obj.Score = sumOf(children, (child) => child.obj.Score)
  }
}

/** The tree of a class's items, sorted by their time of creation. An item older than its parent becomes a top item. */
export function checkItemTree(rows: readonly InspectionItem[], scoringType: number): CheckItemNode[] {
  const placed = new Map<string, CheckItemNode>()
  const tops: CheckItemNode[] = []
  for (const row of sortedByCreateTime(rows)) {
    const parent = placed.get(row.ParentID)
    const siblings = parent?.children ?? tops
    const index = `${parent ? `${parent.index}-` : ''}${siblings.length}`
    const node: CheckItemNode = { title: row.CheckItemName, index, children: [], obj: treeItem(row, scoringType) }
    siblings.push(node)
    if (!placed.has(row.InspectionCheckItemID)) placed.set(row.InspectionCheckItemID, node)
  }
  if (TYPES_WITH_SUMS.includes(scoringType)) addUpPoints(tops)
  return tops
}

/** The items without others below them. Only these are scored. */
export const checkItemsToScore = (nodes: readonly CheckItemNode[]): CheckItemNode[] =>
  nodes.flatMap((node) => (node.children.length ? checkItemsToScore(node.children) : [node]))

const isJudged = ({ IsQualified, Deduction }: CheckItemNode) => Boolean(IsQualified || Deduction)

/** True if the item has passed, or has deducted, awarded or measured points. 0 points count as no result. */
export const hasItemResult = (leaf: CheckItemNode) => isJudged(leaf) || Boolean(leaf.Score)

const byItem = <Row extends { InspectionCheckItemID: string }>(rows: readonly Row[] | null) =>
  new Map((rows ?? []).map((row) => [row.InspectionCheckItemID, row]))

type Results = Omit<ClassResults, 'InspectionBatchChildList'>

function applyMeasurements(leaves: readonly CheckItemNode[], results: Results) {
  const measured = byItem(results.InspectionBatchMeasureDetailList)
  const photos = groupBy(results.InspectionBatchMeasureImgList ?? [], ({ BusinessID }) => BusinessID)
  for (const leaf of leaves) {
    const result = measured.get(leaf.obj.InspectionCheckItemID)
    if (!result) continue
    const { InspectionBatchDetailID, Total, Burst, Score } = result
    Object.assign(leaf, {
      InspectionBatchDetailID,
      Total,
      Burst,
      Score,
      Imgs: photos.get(InspectionBatchDetailID) ?? [],
    })
    leaf.obj.Points = Total
  }
}

function applyJudgements(leaves: readonly CheckItemNode[], results: Results) {
  const judged = byItem(results.InspectionBatchDetailList)
  for (const leaf of leaves) {
    const result = judged.get(leaf.obj.InspectionCheckItemID)
    if (!result) continue
    const { InspectionBatchDetailID, IsQualified, Deduction } = result
    Object.assign(leaf, { InspectionBatchDetailID, IsQualified, Deduction })
  }
}

/** Copies the results into the items of the tree. Items without a new result keep their values. */
export function applyResultsToCheckItems(tree: readonly CheckItemNode[], scoringType: number, results: Results) {
  const apply = scoringType === MEASURED_SCORING_TYPE ? applyMeasurements : applyJudgements
  apply(checkItemsToScore(tree), results)
}

function rolledSum(nodes: readonly CheckItemNode[]): number {
  for (const node of nodes) {
    if (!node.children.length) continue
    const sum = rolledSum(node.children)
    node.Deduction = Math.min(sum, numberOf(node.obj.Score) || Infinity)
  }
  return sumOf(nodes, ({ Deduction }) => Deduction)
}

/** Sums up the deductions in each group, up to the group's own points. Inner groups without points have no limit. */
export function sumUpDeductions(tree: readonly CheckItemNode[]) {
  for (const top of tree) {
    if (top.children.length) top.Deduction = Math.min(rolledSum(top.children), numberOf(top.obj.Score))
  }
}

const left = ({ obj, Deduction }: CheckItemNode) => Math.max(numberOf(obj.Score) - numberOf(Deduction), 0)

const awarded = ({ obj, Deduction }: CheckItemNode) => Math.min(numberOf(obj.Score), numberOf(Deduction))

/** The weighted mean of the top items' scores, in percent. `kept` returns the points of an item that hasn't passed. */
function meanOfTops(tops: readonly CheckItemNode[], kept: (leaf: CheckItemNode) => number): number {
  let [sum, weights] = [0, 0]
  for (const { children, obj } of tops) {
    const judged = checkItemsToScore(children).filter(isJudged)
    const full = sumOf(judged, (leaf) => leaf.obj.Score)
    if (!full) continue
    const share = sumOf(judged, (leaf) => (leaf.IsQualified ? leaf.obj.Score : kept(leaf))) / full
    sum += share * numberOf(obj.Weights)
    weights += numberOf(obj.Weights)
  }
  return (sum / weights) * 100
}

/** The sum of the points that `kept` returns for the items, in percent of their full points. */
const shareOf = (items: readonly CheckItemNode[], kept: (item: CheckItemNode) => Value) =>
  (sumOf(items, kept) / sumOf(items, ({ obj }) => obj.Score)) * 100

const judgedTops = (tops: readonly CheckItemNode[]) =>
  tops.filter(({ children }) => checkItemsToScore(children).some(isJudged))

const belowTops = (tops: readonly CheckItemNode[]) => tops.flatMap(({ children }) => children)

/** Functions that calculate the score of a class, by its scoring type. */
const totals: Readonly<Record<number, (tops: readonly CheckItemNode[]) => number>> = {
  1: (tops) => meanOfTops(tops, left),
  2: (tops) => sumOf(judgedTops(tops), (top) => (left(top) * numberOf(top.obj.Weights)) / 100),
  3: (tops) => shareOf(belowTops(tops).filter(isJudged), left),
  4: (tops) => sumOf(judgedTops(tops), ({ obj }) => obj.Score) - sumOf(judgedTops(tops), ({ Deduction }) => Deduction),
  [MEASURED_SCORING_TYPE]: (tops) =>
    shareOf(
      belowTops(tops).filter(({ Score }) => Score),
      ({ Score }) => Score,
    ),
  [AWARDED_SCORING_TYPE]: (tops) => meanOfTops(tops, awarded),
}

/**
 * Returns a score with more than three decimals as a text with three. Rounds the binary value: 1.0005 gives "1.000".
 */
export const roundedScore = (score: number): number | string => {
  const text = score.toFixed(3)
  return Number(text) === score ? score : text
}

/** The score of a class so far; null when it is 0 or no item is scored. Expects groups with summed-up deductions. */
export function inspectionClassScore(tree: readonly CheckItemNode[], scoringType: number): number | string | null {
  const total = totals[scoringType]?.(tree) ?? 0
  return total && Number.isFinite(total) ? roundedScore(total) : null
}

export interface ScoredMeasurement {
  /** Number of measured points. */
  count: number
  /** Number of points out of tolerance; null until the user has entered it. */
  burst: number | null
  /** The share of points within tolerance, in percent. */
  passRate: string | 0
  actualScore: string | number
}

const entered = (value: Value) =>
  value === '' || value === null || value === undefined ? null : Math.trunc(numberOf(value))

/** Calculates the pass rate and score of a measurement from what the user has entered. */
export function scoreMeasurement(countEntry: Value, burstEntry: Value, fullScore?: Value): ScoredMeasurement {
  const count = entered(countEntry) ?? 0
  const enteredBurst = entered(burstEntry)
  const burst = enteredBurst === null ? null : Math.min(enteredBurst, count)
  if (burst === null || !count) return { count, burst, passRate: 0, actualScore: 0 }
  const passRate = roundedText(((count - burst) * 100) / count)
  const actualScore = fullScore === undefined ? 0 : roundedText(productOfDecimals(passRate, numberOf(fullScore))! / 100)
  return { count, burst, passRate, actualScore }
}

/** The sum of the submitted classes' scores, each multiplied by its weight. */
export const weightedScoreOfClasses = (states: readonly InspectionClassState[]): number =>
  sumOfDecimals(
    states
      .filter(({ Status }) => Status === INSPECTION_CLASS_STATUS.SUBMITTED)
      .map(({ TotalScore, Weights }) => productOfDecimals(numberOf(TotalScore), numberOf(Weights))),
  )! / 100

type Scored = Pick<InspectionBatchModel, 'Status' | 'TotalScore' | 'FractionalFloating'>

/** The score of the whole batch, as text with three decimals. Uses the server's score once the batch is finished. */
export function compositeBatchScore(
  { Status, TotalScore, FractionalFloating }: Scored,
  states: readonly InspectionClassState[],
): string {
  const score = Status === INSPECTION_BATCH_STATUS.FINISHED ? numberOf(TotalScore) : weightedScoreOfClasses(states)
  return roundedText(sumOfDecimals([score, numberOf(FractionalFloating)])!, 3)
}
