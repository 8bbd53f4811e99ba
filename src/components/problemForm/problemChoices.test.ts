import { expect, it, vi } from 'vitest'
import { choose } from '@/components/choose'
import '../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import { useFoundProblemChoosers } from './foundChoices'
import { emptyFoundProblemValues } from './foundProblem'
import { dailyProblemChooserOptions, useProblemChoosers } from './problemChoices'
import { emptyProblemValues, type ProblemValues } from './problemValues'

vi.mock('@/components/choose', () => ({ choose: vi.fn(), isChooserOpen: () => false }))
vi.mock('@/components/planMarks/plans', () => ({ findPlanOnPhone: vi.fn(), isPlanMissing: () => false }))
vi.mock('@/services/checkItems', () => ({
  readCommonProblems: (id: string) => Promise.resolve(id === WALL.CheckItemID ? [SEAM] : []),
}))

function choicesFor(change: Partial<ProblemValues>, unlistedLevel?: string) {
  const values = { ...emptyProblemValues, ...change }
  return {
    values,
    choices: useProblemChoosers(values, () => ['一般', '重要'], { ...dailyProblemChooserOptions, unlistedLevel }),
  }
}

const answer = (choice: object) => vi.mocked(choose).mockResolvedValueOnce(choice).mockResolvedValue(null)

const WALL = { CheckItemID: 'wall', CheckItemName: '墙体砌筑', CheckItemType: 1 }
const SEAM = { ProblemDescription: '通缝', ProblemLevel: '重要', ProblemID: 'seam' }

it('choosing another check item clears a common problem of a draft, its level and its id', async () => {
  const { values, choices } = choicesFor({ ...WALL, ...SEAM })
  answer({ ...WALL, CheckItemID: 'door' })
  await choices.chooseItem()
  expect(values).toMatchObject({ CheckItemID: 'door', ProblemDescription: '', ProblemLevel: null, ProblemID: '' })
})

it.each(['chooseItem', 'chooseDescription'] as const)(
  'a typed description is replaced by a common problem only once the user has agreed: %s',
  async (way) => {
    const { values, choices } = choicesFor({ CheckItemID: 'wall' })
    answer({ ...WALL, ...SEAM })
    await choices[way]()
    const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValueOnce(0).mockResolvedValueOnce(1)
    values.ProblemDescription = '通缝，三处'
    answer({ ...WALL, CheckItemID: 'door' })
    await choices.chooseItem()
    expect(ask).not.toHaveBeenCalled()
    for (const text of ['通缝，三处', '通缝']) {
      answer({ ...WALL, ...SEAM })
      await choices[way]()
      expect(values.ProblemDescription).toBe(text)
    }
    ask.mockRestore()
  },
)

it('choosing another firm for a found problem removes the rectifier, but choosing the same firm keeps him', async () => {
  const values = { ...emptyFoundProblemValues, ContractorsID: 'old', RectificationID: 'gao', RectificationOrgID: 'o' }
  const choices = useFoundProblemChoosers(values, 'constructionAddProblem')
  answer({ ContractorsID: 'old' })
  await choices.chooseUnit()
  expect(values.RectificationID).toBe('gao')
  answer({ ContractorsID: 'new' })
  await choices.chooseUnit()
  expect(values).toMatchObject({ ContractorsID: 'new', RectificationID: '', RectificationOrgID: '' })
})

it.each([
  ['its own level', { ProblemLevel: '重要' }, undefined, '重要'],
  ["none, if its own level isn't on offer", { ProblemLevel: '紧急' }, undefined, null],
  [
    'its own level for an unlisted problem, if the form sets none for these',
    { ProblemLevel: '重要', ProblemID: 'other' },
    undefined,
    '重要',
  ],
  ['the level that the form sets for unlisted problems', { ProblemLevel: '重要', ProblemID: 'other' }, '一般', '一般'],
])('choosing a common problem sets the level: %s', async (_, problem, unlisted, level) => {
  const { values, choices } = choicesFor({ CheckItemID: 'wall' }, unlisted)
  answer({ ProblemDescription: '通缝', ...problem })
  await choices.chooseDescription()
  expect(values.ProblemLevel).toBe(level)
})

it.each([
  ['stays when another room on the same plan is chosen', { RoomID: '302' }, 1],
  ['is removed when another floor is chosen, even with the same plan', { FloorID: 'f4' }, 0],
  ['is removed when another building is chosen', { BuildingID: 'b2' }, 0],
  ['is removed when the place has another plan', { HouseTypePic: 'other.png' }, 0],
])('a mark %s', async (_, change, marks) => {
  const place = { BuildingID: 'b1', FloorID: 'f3', RoomID: '301' }
  const { values, choices } = choicesFor({ ...place, ProjectPicUrl: 'plan.png', IsMark: [{ left: 10, top: 20 }] })
  answer({ ...place, HouseTypePic: 'plan.png', ...change })
  await choices.choosePlace()
  expect(values.IsMark).toHaveLength(marks)
  // The page with the plan opens with the same marks.
  expect(JSON.parse(NativeUtil.session<string>('markList') ?? '[]')).toHaveLength(marks)
})
