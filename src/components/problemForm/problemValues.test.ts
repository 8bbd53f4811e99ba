import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { findMistakeMessage } from '@/components/form'
import { NativeUtil } from '@/native'
import type { LocalProblem } from '@/services/checkProblems'
import { storeCurrentProject, type Project } from '@/services/projects'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { rememberProblemChoices, rememberTypedDescription } from './latestChoices'
import {
  emptyProblemValues,
  newValuesLikeLastProblem,
  problemChecks,
  localProblemFromValues,
  type ProblemValues,
  problemValuesOfDraft,
} from './problemValues'

const settings = { levels: ['一般', '重要'], daysToDeadline: 3 }
const complete: ProblemValues = {
  ...emptyProblemValues,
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
  storeCurrentProject({ ProID: 'p1', ProName: '一期', OrgID: 'o9' } as Project)
})
afterEach(() => {
  vi.useRealTimers()
})

it('a new problem takes over the choices of the last one in the same project, but not its photos, marks and description', () => {
  rememberProblemChoices(complete)
  const next = { ...emptyProblemValues, ...newValuesLikeLastProblem(settings) }
  expect(next).toMatchObject({
    FloorID: 'f5',
    CheckItemID: 'c1',
    RectificationID: 'a1',
    RectificationDate: '2026-12-25',
  })
  expect(next).toMatchObject({ pics: [], IsMark: [], ProblemDescription: '', ProblemLevel: null })
  storeCurrentProject({ ProID: 'p2' } as Project)
  rememberProblemChoices(complete)
  expect(newValuesLikeLastProblem(settings)).not.toHaveProperty('FloorID')
})

it.each<[string, Partial<ProblemValues>, string | undefined]>([
  ['none if it is complete', {}, undefined],
  ['no mark', { IsMark: [] }, '请标记位置'],
  ['none without a mark, if the place has no plan', { IsMark: [], ProjectPicUrl: '' }, undefined],
  ['a description of blanks', { ProblemDescription: ' ' }, '请选择或输入问题描述'],
  ['a rectifier without an organisation', { RectificationOrgID: '' }, '请选择整改人'],
  ['none if it is due today', { RectificationDate: '2026-12-22' }, undefined],
  ['an invalid deadline', { RectificationDate: 'soon' }, '请选择整改期限'],
  ['a deadline that has passed', { RectificationDate: '2026-12-21' }, '请选择整改期限'],
])('finds the mistake in a problem: %s', (_name, change, mistake) => {
  expect(findMistakeMessage({ ...complete, ...change }, problemChecks)).toBe(mistake)
})

describe('a draft', () => {
  const reopen = (change: Partial<LocalProblem> = {}) =>
    problemValuesOfDraft({ ...localProblemFromValues(complete), ...change })

  it('opens with all its values, in its own project', () => {
    storeCurrentProject({ ProID: 'p2', ProName: '二期', OrgID: 'o8' } as Project)
    expect({ ...emptyProblemValues, ...reopen() }).toMatchObject(complete)
  })

  it.each<[string, Partial<LocalProblem>, Partial<ProblemValues>]>([
    [
      'keeps a deadline that has passed',
      { RectificationDate: '2026/12/21 23:59:59' },
      { RectificationDate: '2026-12-21' },
    ],
    ['keeps a level that is no longer on offer', { ProblemLevel: '紧急' }, { ProblemLevel: '紧急' }],
    ['reads its marks from their JSON text', { IsMark: undefined }, { IsMark: complete.IsMark }],
  ])('%s', (_name, change, values) => expect(reopen(change)).toMatchObject(values))
})

it('remembers the five newest descriptions of a check item, each once', () => {
  for (const text of ['a', 'b', 'c', 'a', 'd', 'e', 'f'])
    rememberTypedDescription({ ...complete, ProblemDescription: text })
  const { c1 } = NativeUtil.storage<Record<string, { ProblemDescription: string }[]>>('PROBLEM_DESCRIPTION_CACHE')!
  expect(c1!.map(({ ProblemDescription }) => ProblemDescription)).toEqual(['f', 'e', 'd', 'a', 'c'])
})
