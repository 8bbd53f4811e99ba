import { expect, it, vi } from 'vitest'
import { choose } from '@/components/choose'
import '../../../tests/support/memoryPhone'
import { NativeUtil } from '@/native'
import { dailyManners, useProblemChoices } from './problemChoices'
import { emptyValues, type ProblemValues } from './problemValues'

vi.mock('@/components/choose', () => ({ choose: vi.fn() }))
vi.mock('@/components/planMarks/plans', () => ({ findPlan: vi.fn(), isPlanMissing: () => false }))

function choicesFor(change: Partial<ProblemValues>, unlisted?: string) {
  const values = { ...emptyValues, ...change }
  return { values, choices: useProblemChoices(values, () => ['一般', '重要'], { ...dailyManners, unlisted }) }
}

const answer = (choice: object) => vi.mocked(choose).mockResolvedValueOnce(choice).mockResolvedValue(null)

it('what was said of one check item goes with it', async () => {
  const { values, choices } = choicesFor({ ProblemDescription: '通缝', ProblemLevel: '重要', ProblemID: 'seam' })
  answer({ CheckItemID: 'wall', CheckItemName: '墙体砌筑', CheckItemType: 1 })
  await choices.chooseItem()
  expect(values).toMatchObject({ CheckItemID: 'wall', ProblemDescription: '', ProblemLevel: null, ProblemID: '' })
})

it.each([
  ['its own', { ProblemLevel: '重要' }, undefined, '重要'],
  ["none, when its own isn't on offer", { ProblemLevel: '紧急' }, undefined, null],
  ['its own, although no list names it', { ProblemLevel: '重要', ProblemID: 'other' }, undefined, '重要'],
  ['that of problems that no list names', { ProblemLevel: '重要', ProblemID: 'other' }, '一般', '一般'],
])('a common problem brings a level: %s', async (_, problem, unlisted, level) => {
  const { values, choices } = choicesFor({ CheckItemID: 'wall' }, unlisted)
  answer({ ProblemDescription: '通缝', ...problem })
  await choices.chooseDescription()
  expect(values.ProblemLevel).toBe(level)
})

it.each([
  ['stays in the room beside', { RoomID: '302' }, 1],
  ['goes with the floor, although its plan looks the same', { FloorID: 'f4' }, 0],
  ['goes with the building', { BuildingID: 'b2' }, 0],
  ['goes with the plan', { HouseTypePic: 'other.png' }, 0],
])('a mark %s', async (_, change, marks) => {
  const place = { BuildingID: 'b1', FloorID: 'f3', RoomID: '301' }
  const { values, choices } = choicesFor({ ...place, ProjectPicUrl: 'plan.png', IsMark: [{ left: 10, top: 20 }] })
  answer({ ...place, HouseTypePic: 'plan.png', ...change })
  await choices.choosePlace()
  expect(values.IsMark).toHaveLength(marks)
  // The page of the plan goes on with them.
  expect(JSON.parse(NativeUtil.session<string>('markList') ?? '[]')).toHaveLength(marks)
})
