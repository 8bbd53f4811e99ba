import { expect, it, vi } from 'vitest'
import { NativeUI } from '@/native/ui'
import { useDesignProblemChoosers } from './designChoices'
import { emptyDesignProblemValues } from './designValues'

it.each([
  ['chooseType', 'RectificationDate', 2],
  ['chooseChange', 'DrawingTime', 0],
] as const)('%s keeps %s when the same is chosen again, and clears it otherwise', async (choose, day, other) => {
  const values = { ...emptyDesignProblemValues(), RectificationType: 1, IsDesignChange: 1, [day]: '2028-01-06' }
  const choosers = useDesignProblemChoosers(values, () => [], false)
  const showList = vi.spyOn(NativeUI, 'showList')
  showList.mockResolvedValueOnce({ id: 1 })
  await choosers[choose]()
  expect(values[day]).toBe('2028-01-06')
  showList.mockResolvedValueOnce({ id: other })
  await choosers[choose]()
  expect(values[day]).toBeNull()
})
