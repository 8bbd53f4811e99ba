import { AWARDING, MEASURING } from '@/services/specialInspection/scores'
import type { TreeNode } from '@/utils'

export interface CheckItem {
  /** The full score of the item or class. */
  Score?: number | null
  /** The page opens every node at first. */
  expand?: boolean
}

/** A check item with what the page keeps of its result. */
export interface ScoreNode<Item extends CheckItem = CheckItem> extends TreeNode<Item> {
  /** Of a class: the sum of its items. In the awarding type: the points awarded. */
  Deduction?: number | null
  IsQualified?: boolean
  /** In the counting type: the score of the counted points. */
  Score?: number | null
  ProblemNumber?: number | null
}

export interface Scoring {
  /** The scoring type of the class, 1 to 6. */
  countScoreMode: number
  /** Results are shown, and scores can be given. */
  IsOpenScore: boolean
  /** The user may score this class. */
  jurisdiction: boolean
  /** The batch is finished. */
  isDone: boolean
}

export type ScoreAction = 'countScoreClick' | 'qualifiedClick' | 'deductionClick' | 'takepicture'

export interface ScoreButton {
  action: ScoreAction
  text: string
}

export interface Result {
  text: string
  tone?: 'good' | 'bad'
}

const pointsOf = (points: number, countScoreMode: number): Result => ({
  text: `${countScoreMode === AWARDING ? '' : '-'}${points}分`,
  tone: 'bad',
})

function scoreButtons(countScoreMode: number): ScoreButton[] {
  if (countScoreMode === MEASURING) return [{ action: 'countScoreClick', text: '计分' }]
  if (countScoreMode === AWARDING) return [{ action: 'countScoreClick', text: '得分' }]
  return [
    { action: 'qualifiedClick', text: '合格' },
    { action: 'deductionClick', text: '扣分' },
  ]
}

/** What can be done with a check item; nothing once it has a result. */
export function buttonsOf(node: ScoreNode, scoring: Scoring): ScoreButton[] {
  const { countScoreMode, IsOpenScore, jurisdiction, isDone } = scoring
  if (!jurisdiction || node.IsQualified || node.Deduction || node.Score) return []
  return [
    ...(IsOpenScore ? scoreButtons(countScoreMode) : []),
    ...(isDone ? [] : [{ action: 'takepicture', text: '拍照' } satisfies ScoreButton]),
  ]
}

export function itemResults(node: ScoreNode, { countScoreMode, IsOpenScore }: Scoring): Result[] {
  if (!IsOpenScore) return []
  const results: Result[] = []
  if (node.IsQualified) results.push({ text: '合格', tone: 'good' })
  if (countScoreMode === MEASURING && node.Score) results.push({ text: `得分:${node.Score}` })
  if (!node.IsQualified && node.Deduction) results.push(pointsOf(node.Deduction, countScoreMode))
  return results
}

/** Sums of decimals, of which 0.1 and 0.2 would read 0.30000000000000004. */
const tidy = (sum?: number | null) => Number(Number(sum ?? 0).toFixed(6))

/** A class never loses more than its full score. */
export function classResults(node: ScoreNode, { countScoreMode, IsOpenScore }: Scoring): Result[] {
  const [Deduction, Score] = [tidy(node.Deduction), tidy(node.obj.Score)]
  if (!IsOpenScore) return []
  const results: Result[] = []
  if (Deduction) results.push(pointsOf(Score ? Math.min(Deduction, Score) : Deduction, countScoreMode))
  if (Score > 0) results.push({ text: `满分:${Score}` })
  return results
}
