import { expect, it, vi } from 'vitest'
import { choose } from '@/components/choose'
import '../../../../tests/support/memoryPhone'
import { useProblemChoices } from './problemChoices'
import { emptyValues } from './problemValues'

vi.mock('@/components/choose', () => ({ choose: vi.fn() }))

const OFFERED = { ProblemDescription: '通缝', ProblemLevel: '重要' }

it.each([
  ['what was picked for another check item goes', '', { ProblemDescription: '', ProblemLevel: null }],
  ['what the user wrote himself stays', '，长约三米', { ProblemDescription: '通缝，长约三米', ProblemLevel: '重要' }],
])('%s when he chooses the check item', async (_, added, expected) => {
  const values = { ...emptyValues }
  const choices = useProblemChoices(values, () => ['一般', '重要'])
  choices.takeDescription(OFFERED)
  values.ProblemDescription += added
  vi.mocked(choose).mockResolvedValueOnce({ CheckItemID: 'wall', CheckItemName: '墙体砌筑', CheckItemType: 1 })
    .mockResolvedValue(null)
  await choices.chooseItem()
  expect(values).toMatchObject({ CheckItemID: 'wall', ...expected })
})
