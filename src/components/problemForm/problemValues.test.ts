import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { findMistake } from '@/components/form'
import { NativeUtil } from '@/native'
import type { LocalProblem } from '@/services/checkProblems'
import { keepCurrentProject, type Project } from '@/services/projects'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { keepChoices, keepDescription } from './latestChoices'
import { emptyValues, newValues, problemChecks, problemOf, type ProblemValues, valuesOfDraft } from './problemValues'

const settings = { levels: ['一般', '重要'], days: 3 }
const complete: ProblemValues = {
  ...emptyValues,
  ProID: 'p1',
  pics: [{ source: '_doc/a.jpg' }],
  BuildingName: '3#楼',
  FloorID: 'f5',
  FloorName: '5',
  ProjectPicUrl: 'plan.png',
  IsMark: [{ left: 10, top: 20 }],
  CheckItemID: 'c1',
  CheckItemName: '砌体',
  ProblemDescription: '灰缝不饱满',
  ProblemLevel: '一般',
  ContractorsID: 'u1',
  ContractorsName: '一建',
  RectificationID: 'a1',
  RectificationName: '高建军',
  RectificationOrgID: 'o1',
  RectificationDate: '2026-12-25',
  RetestID: 'a2',
}

beforeEach(() => {
  memoryPhone.reset()
  vi.useFakeTimers({ now: new Date(2026, 11, 22, 10, 30) })
  keepCurrentProject({ ProID: 'p1', ProName: '一期', OrgID: 'o9' } as Project)
})
afterEach(() => {
  vi.useRealTimers()
})

it('what the last problem had stands ready, but for what is new each time', () => {
  keepChoices(complete)
  const next = { ...emptyValues, ...newValues(settings) }
  expect(next).toMatchObject({
    FloorID: 'f5',
    CheckItemID: 'c1',
    RectificationID: 'a1',
    RectificationDate: '2026-12-25',
  })
  expect(next).toMatchObject({ pics: [], IsMark: [], ProblemDescription: '', ProblemLevel: null })
  keepCurrentProject({ ProID: 'p2' } as Project)
  keepChoices(complete)
  expect(newValues(settings)).not.toHaveProperty('FloorID')
})

it.each<[string, Partial<ProblemValues>, string | undefined]>([
  ['complete', {}, undefined],
  ['without a mark', { IsMark: [] }, '请标记位置'],
  ['in a place without a plan', { IsMark: [], ProjectPicUrl: '' }, undefined],
  ['with blanks for a text', { ProblemDescription: ' ' }, '请选择或输入问题描述'],
  ['whose rectifier belongs to nobody', { RectificationOrgID: '' }, '请选择整改人'],
  ['due today', { RectificationDate: '2026-12-22' }, undefined],
  ["due on a day that can't be read", { RectificationDate: 'soon' }, '请选择整改期限'],
  ['whose day was over while it was a draft', { RectificationDate: '2026-12-21' }, '请选择整改期限'],
])('judges a problem that is %s', (_name, change, mistake) => {
  expect(findMistake({ ...complete, ...change }, problemChecks)).toBe(mistake)
})

describe('a draft', () => {
  const reopen = (change: Partial<LocalProblem> = {}) => valuesOfDraft({ ...problemOf(complete), ...change })

  it('comes back as it was, in its own project', () => {
    keepCurrentProject({ ProID: 'p2', ProName: '二期', OrgID: 'o8' } as Project)
    expect({ ...emptyValues, ...reopen() }).toMatchObject(complete)
  })

  it.each<[string, Partial<LocalProblem>, Partial<ProblemValues>]>([
    [
      'keeps a deadline that has passed',
      { RectificationDate: '2026/12/21 23:59:59' },
      { RectificationDate: '2026-12-21' },
    ],
    ['keeps a level that is no longer on offer', { ProblemLevel: '紧急' }, { ProblemLevel: '紧急' }],
    ['with its marks as text has them', { IsMark: undefined }, { IsMark: complete.IsMark }],
  ])('%s', (_name, change, values) => expect(reopen(change)).toMatchObject(values))
})

it('remembers the five newest texts of a check item, each once', () => {
  for (const text of ['a', 'b', 'c', 'a', 'd', 'e', 'f']) keepDescription({ ...complete, ProblemDescription: text })
  const { c1 } = NativeUtil.storage<Record<string, { ProblemDescription: string }[]>>('PROBLEM_DESCRIPTION_CACHE')!
  expect(c1!.map(({ ProblemDescription }) => ProblemDescription)).toEqual(['f', 'e', 'd', 'a', 'c'])
})
