import { expect, test } from 'vitest'
import { checkItemButtons, groupScoreTexts, checkItemScoreTexts, type ScoreNode, type ScoringOptions } from './scores'

const scoring = (changes: Partial<ScoringOptions> = {}): ScoringOptions => ({
  countScoreMode: 1,
  IsOpenScore: true,
  jurisdiction: true,
  isDone: false,
  ...changes,
})
const node = (fields: Partial<ScoreNode>): ScoreNode => ({ title: '', index: '0', children: [], obj: {}, ...fields })
const texts = (list: { text: string }[]) => list.map(({ text }) => text).join(' ')

test.each<[string, Partial<ScoreNode>, Partial<ScoringOptions>]>([
  ['合格 扣分 拍照', {}, {}],
  ['计分 拍照', {}, { countScoreMode: 5 }],
  ['得分', {}, { countScoreMode: 6, isDone: true }],
  ['拍照', {}, { IsOpenScore: false }],
  ['', {}, { IsOpenScore: false, isDone: true }],
  ['', {}, { jurisdiction: false }],
  ['', { IsQualified: true }, {}],
  ['', { Deduction: 2 }, {}],
  ['', { Score: 8 }, { countScoreMode: 5 }],
])('offers "%s" for an item with %j and scoring %j', (expected, fields, changes) => {
  expect(texts(checkItemButtons(node(fields), scoring(changes)))).toBe(expected)
})

test.each<[string, Partial<ScoreNode>, Partial<ScoringOptions>]>([
  ['合格', { IsQualified: true, Deduction: 3 }, {}],
  ['-3分', { Deduction: 3 }, {}],
  ['8分', { Deduction: 8 }, { countScoreMode: 6 }],
  ['得分:7.5', { Score: 7.5 }, { countScoreMode: 5 }],
  ['', { Score: 7.5 }, {}],
  ['', { Deduction: 3 }, { IsOpenScore: false }],
])('shows "%s" for an item with %j and scoring %j', (expected, fields, changes) => {
  expect(texts(checkItemScoreTexts(node(fields), scoring(changes)))).toBe(expected)
})

test.each<[string, Partial<ScoreNode>, Partial<ScoringOptions>]>([
  ['-10分 满分:10', { Deduction: 14, obj: { Score: 10 } }, {}],
  ['-14分', { Deduction: 14, obj: { Score: 0 } }, {}],
  ['8分 满分:10', { Deduction: 8, obj: { Score: 10 } }, { countScoreMode: 6 }],
  ['满分:10', { Deduction: 0, obj: { Score: 10 } }, {}],
  ['-0.3分 满分:0.6', { Deduction: 0.1 + 0.2, obj: { Score: 0.3 + 0.1 + 0.2 } }, {}],
  ['', { Deduction: 14, obj: { Score: 10 } }, { IsOpenScore: false }],
])('shows "%s" for a class with %j and scoring %j', (expected, fields, changes) => {
  expect(texts(groupScoreTexts(node(fields), scoring(changes)))).toBe(expected)
})
