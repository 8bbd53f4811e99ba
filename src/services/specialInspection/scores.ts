import type { TreeNode } from '@/utils'
import { byTime } from '@/utils/dates'
import { fixedText, productOf, sumOf as exactSum } from '@/utils/decimals'
import { isSet } from '@/utils/flags'
import { groupBy } from '@/utils/lists'
import type {
  ClassResults,
  ClassState,
  DeductionOption,
  InspectionBatchModel,
  InspectionItem,
  MeasurePhoto,
} from './records'

/** The phone and the sample server both reckon by these rules: nothing here may need either of them. */

export const BATCH_STATUS = { OPEN: 1, FINISHED: 2 } as const
export const CLASS_STATUS = { OPEN: 1, SUBMITTED: 2 } as const

/** Items are measured at many points, and keep the share of their points that was within tolerance. */
export const MEASURING = 5
/** Items are awarded points, where the other types deduct some. */
export const AWARDING = 6

export const DEDUCTION = { TYPED: 1, CHOSEN: 2 } as const

export interface TreeItem extends Omit<InspectionItem, 'DeductionOptionJson'> {
  DeductionOptionJson: string | DeductionOption[]
  /** Whether the group stands open. */
  expand: boolean
  /** The points of the last measurement. */
  Points?: number
}

/** A check item with its result. */
export interface CheckItemNode extends TreeNode<TreeItem> {
  IsQualified?: boolean
  /** Of a group: what its items add up to. */
  Deduction?: number | null
  InspectionBatchDetailID?: string
  Total?: number
  Burst?: number
  /** Measured. */
  Score?: number | null
  Imgs?: Pick<MeasurePhoto, 'FileUrl' | 'Number'>[]
  ProblemNumber?: number | null
}

type Value = number | string | null | undefined

const numberOf = (value: Value) => Number.parseFloat(String(value)) || 0

const sumOf = <Row>(rows: readonly Row[], value: (row: Row) => Value) =>
  rows.reduce((sum, row) => sum + numberOf(value(row)), 0)

function optionsIn(json: string, scoringType: number): DeductionOption[] {
  const sign = scoringType === AWARDING ? '' : '-'
  try {
    return (JSON.parse(json) as DeductionOption[]).map((option) => ({
      ...option,
      text: `${option.key} (${sign}${option.value})`,
    }))
  } catch {
    // A text that is no list offers nothing.
    return []
  }
}

function treeItem(row: InspectionItem, scoringType: number): TreeItem {
  const { DeductionType, DeductionOptionJson: json } = row
  const hasOptions = DeductionType === DEDUCTION.CHOSEN && json
  return { ...row, expand: true, DeductionOptionJson: hasOptions ? optionsIn(json, scoringType) : json }
}

/** In these types a group is worth what its items are worth together. */
const ADDED_UP: readonly number[] = [1, 3, MEASURING]

function addUpPoints(nodes: readonly CheckItemNode[]) {
  for (const { children, obj } of nodes) {
    if (!children.length) continue
    addUpPoints(children)
    obj.Score = sumOf(children, (child) => child.obj.Score)
  }
}

/** The items of a class in the order of their creation. One that is older than its parent stands at the top. */
export function checkItemTree(rows: readonly InspectionItem[], scoringType: number): CheckItemNode[] {
  const placed = new Map<string, CheckItemNode>()
  const tops: CheckItemNode[] = []
  for (const row of byTime(rows)) {
    const parent = placed.get(row.ParentID)
    const siblings = parent?.children ?? tops
    const index = `${parent ? `${parent.index}-` : ''}${siblings.length}`
    const node: CheckItemNode = { title: row.CheckItemName, index, children: [], obj: treeItem(row, scoringType) }
    siblings.push(node)
    if (!placed.has(row.InspectionCheckItemID)) placed.set(row.InspectionCheckItemID, node)
  }
  if (ADDED_UP.includes(scoringType)) addUpPoints(tops)
  return tops
}

/** The items that are scored: those without others below them. */
export const leavesOf = (nodes: readonly CheckItemNode[]): CheckItemNode[] =>
  nodes.flatMap((node) => (node.children.length ? leavesOf(node.children) : [node]))

const isJudged = ({ IsQualified, Deduction }: CheckItemNode) => isSet(IsQualified) || Boolean(Deduction)

/** A 0 is no score. */
export const isScored = (leaf: CheckItemNode) => isJudged(leaf) || Boolean(leaf.Score)

const byItem = <Row extends { InspectionCheckItemID: string }>(rows: readonly Row[] | null) =>
  new Map((rows ?? []).map((row) => [row.InspectionCheckItemID, row]))

type Results = Omit<ClassResults, 'InspectionBatchChildList'>

function layMeasurements(leaves: readonly CheckItemNode[], results: Results) {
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

function layJudgements(leaves: readonly CheckItemNode[], results: Results) {
  const judged = byItem(results.InspectionBatchDetailList)
  for (const leaf of leaves) {
    const result = judged.get(leaf.obj.InspectionCheckItemID)
    if (!result) continue
    const { InspectionBatchDetailID, IsQualified, Deduction } = result
    Object.assign(leaf, { InspectionBatchDetailID, IsQualified, Deduction })
  }
}

/** Gives the items their results; those without one keep what they have. */
export function layResults(tree: readonly CheckItemNode[], scoringType: number, results: Results) {
  const lay = scoringType === MEASURING ? layMeasurements : layJudgements
  lay(leavesOf(tree), results)
}

function rolledSum(nodes: readonly CheckItemNode[]): number {
  for (const node of nodes) {
    if (!node.children.length) continue
    const sum = rolledSum(node.children)
    node.Deduction = Math.min(sum, numberOf(node.obj.Score) || Infinity)
  }
  return sumOf(nodes, ({ Deduction }) => Deduction)
}

/** Gives each group what its items have lost together, which is never more than it is worth. */
export function rollUp(tree: readonly CheckItemNode[]) {
  for (const top of tree) {
    if (top.children.length) top.Deduction = Math.min(rolledSum(top.children), numberOf(top.obj.Score))
  }
}

const left = ({ obj, Deduction }: CheckItemNode) => Math.max(numberOf(obj.Score) - numberOf(Deduction), 0)

const awarded = ({ obj, Deduction }: CheckItemNode) => Math.min(numberOf(obj.Score), numberOf(Deduction))

/** The weighted mean of the shares that the items at the top have kept. */
function meanOfTops(tops: readonly CheckItemNode[], kept: (leaf: CheckItemNode) => number): number {
  let [sum, weights] = [0, 0]
  for (const { children, obj } of tops) {
    const judged = leavesOf(children).filter(isJudged)
    const full = sumOf(judged, (leaf) => leaf.obj.Score)
    if (!full) continue
    const share = sumOf(judged, (leaf) => (leaf.IsQualified ? leaf.obj.Score : kept(leaf))) / full
    sum += share * numberOf(obj.Weights)
    weights += numberOf(obj.Weights)
  }
  return (sum / weights) * 100
}

/** The share that the items right below the top have kept together. */
const shareOf = (items: readonly CheckItemNode[], kept: (item: CheckItemNode) => Value) =>
  (sumOf(items, kept) / sumOf(items, ({ obj }) => obj.Score)) * 100

const judgedTops = (tops: readonly CheckItemNode[]) => tops.filter(({ children }) => leavesOf(children).some(isJudged))

const belowTops = (tops: readonly CheckItemNode[]) => tops.flatMap(({ children }) => children)

/** By scoring type. */
const totals: Readonly<Record<number, (tops: readonly CheckItemNode[]) => number>> = {
  1: (tops) => meanOfTops(tops, left),
  2: (tops) => sumOf(judgedTops(tops), (top) => (left(top) * numberOf(top.obj.Weights)) / 100),
  3: (tops) => shareOf(belowTops(tops).filter(isJudged), left),
  4: (tops) => sumOf(judgedTops(tops), ({ obj }) => obj.Score) - sumOf(judgedTops(tops), ({ Deduction }) => Deduction),
  [MEASURING]: (tops) =>
    shareOf(
      belowTops(tops).filter(({ Score }) => Score),
      ({ Score }) => Score,
    ),
  [AWARDING]: (tops) => meanOfTops(tops, awarded),
}

/** A score with more than three decimals is told as a text with three. The number as the machine holds it decides. */
export const roundedScore = (score: number): number | string => {
  const text = score.toFixed(3)
  return Number(text) === score ? score : text
}

/** What a class has reached so far; null while nothing of it is scored. Its groups must have been rolled up. */
export function classTotal(tree: readonly CheckItemNode[], scoringType: number): number | string | null {
  const total = totals[scoringType]?.(tree) ?? 0
  return total && Number.isFinite(total) ? roundedScore(total) : null
}

export interface Measurement {
  /** Points measured. */
  count: number
  /** Points out of tolerance; null while nobody has entered them. */
  burst: number | null
  /** In percent. */
  passRate: string | 0
  actualScore: string | number
}

const entered = (value: Value) =>
  value === '' || value === null || value === undefined ? null : Math.trunc(numberOf(value))

/** What the entries of a measurement come to for an item of these full points. */
export function measured(countEntry: Value, burstEntry: Value, fullScore?: Value): Measurement {
  const count = entered(countEntry) ?? 0
  const wanted = entered(burstEntry)
  const burst = wanted === null ? null : Math.min(wanted, count)
  if (burst === null || !count) return { count, burst, passRate: 0, actualScore: 0 }
  const passRate = fixedText(((count - burst) * 100) / count)
  const actualScore = fullScore === undefined ? 0 : fixedText(productOf(passRate, numberOf(fullScore))! / 100)
  return { count, burst, passRate, actualScore }
}

/** What the submitted classes come to, by their weights. */
export const weightedScore = (states: readonly ClassState[]): number =>
  exactSum(
    states
      .filter(({ Status }) => Status === CLASS_STATUS.SUBMITTED)
      .map(({ TotalScore, Weights }) => productOf(numberOf(TotalScore), numberOf(Weights))),
  )! / 100

type Scored = Pick<InspectionBatchModel, 'Status' | 'TotalScore' | 'FractionalFloating'>

/** Once the batch is finished, the server's score counts. */
export function compositeScore(
  { Status, TotalScore, FractionalFloating }: Scored,
  states: readonly ClassState[],
): string {
  const score = Status === BATCH_STATUS.OPEN ? weightedScore(states) : numberOf(TotalScore)
  return fixedText(exactSum([score, numberOf(FractionalFloating)])!, 3)
}
