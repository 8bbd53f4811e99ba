import { AWARDED_SCORING_TYPE, MEASURED_SCORING_TYPE } from '@/services/specialInspection/scores'
import type { TreeNode } from '@/utils'

export interface ScoreTreeCheckItem {
  /** The highest possible score of the item or group. */
  Score?: number | null
  /** True while the group is unfolded. */
  expand?: boolean
}

/** A check item or group, with its results as the page stores them. */
export interface ScoreNode<Item extends ScoreTreeCheckItem = ScoreTreeCheckItem> extends TreeNode<Item> {
  /**
   * The deducted points, or in the scoring type `AWARDED_SCORING_TYPE` the awarded ones. A group has the sum of its
   * items.
   */
  Deduction?: number | null
  IsQualified?: boolean
  /** The score in the scoring type `MEASURED_SCORING_TYPE`. */
  Score?: number | null
  ProblemNumber?: number | null
}

export interface ScoringOptions {
  /** The scoring type of the class, 1 to 6. */
  countScoreMode: number
  /** Shows the results and, with `jurisdiction`, the buttons that give scores. */
  IsOpenScore: boolean
  /** The user has the right to score this class. */
  jurisdiction: boolean
  /** The inspection is finished: the photo button is hidden. */
  isDone: boolean
}

export type ScoreAction = 'countScoreClick' | 'qualifiedClick' | 'deductionClick' | 'takepicture'

export interface ScoreButton {
  action: ScoreAction
  text: string
}

export interface ScoreText {
  text: string
  tone?: 'good' | 'bad'
}

const pointsOf = (points: number, countScoreMode: number): ScoreText => ({
  text: `${countScoreMode === AWARDED_SCORING_TYPE ? '' : '-'}${points}分`,
  tone: 'bad',
})

function scoreButtons(countScoreMode: number): ScoreButton[] {
  if (countScoreMode === MEASURED_SCORING_TYPE) return [{ action: 'countScoreClick', text: '计分' }]
  if (countScoreMode === AWARDED_SCORING_TYPE) return [{ action: 'countScoreClick', text: '得分' }]
  return [
    { action: 'qualifiedClick', text: '合格' },
    { action: 'deductionClick', text: '扣分' },
  ]
}

/** Returns the buttons of a check item: none if it has a result, or if the user may not score its class. */
export function checkItemButtons(node: ScoreNode, scoring: ScoringOptions): ScoreButton[] {
  const { countScoreMode, IsOpenScore, jurisdiction, isDone } = scoring
  if (!jurisdiction || node.IsQualified || node.Deduction || node.Score) return []
  return [
    ...(IsOpenScore ? scoreButtons(countScoreMode) : []),
    ...(isDone ? [] : [{ action: 'takepicture', text: '拍照' } satisfies ScoreButton]),
  ]
}

export function checkItemScoreTexts(node: ScoreNode, { countScoreMode, IsOpenScore }: ScoringOptions): ScoreText[] {
  if (!IsOpenScore) return []
  const results: ScoreText[] = []
  if (node.IsQualified) results.push({ text: '合格', tone: 'good' })
  if (countScoreMode === MEASURED_SCORING_TYPE && node.Score) results.push({ text: `得分:${node.Score}` })
  if (!node.IsQualified && node.Deduction) results.push(pointsOf(node.Deduction, countScoreMode))
  return results
}

/** Rounds a sum of decimals: 0.1 + 0.2 would read 0.30000000000000004. */
const tidy = (sum?: number | null) => Number(Number(sum ?? 0).toFixed(6))

/** Returns the results of a group. Its points are limited to its highest possible score, if it has one. */
export function groupScoreTexts(node: ScoreNode, { countScoreMode, IsOpenScore }: ScoringOptions): ScoreText[] {
  const [Deduction, Score] = [tidy(node.Deduction), tidy(node.obj.Score)]
  if (!IsOpenScore) return []
  const results: ScoreText[] = []
  if (Deduction) results.push(pointsOf(Score ? Math.min(Deduction, Score) : Deduction, countScoreMode))
  if (Score > 0) results.push({ text: `满分:${Score}` })
  return results
}
