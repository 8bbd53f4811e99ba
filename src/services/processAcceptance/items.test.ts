import { expect, it } from 'vitest'
import { addRecentProcessItem, type ChosenProcessItem } from './items'

it('the ten items that were chosen last are listed as recently used, also one that was chosen before', () => {
  const item = (ProcessAcceptanceItemID: string) => ({ ProcessAcceptanceItemID }) as ChosenProcessItem
  const chosen = [...'ABCDEFGHIJAK'].map(item).reduce<ChosenProcessItem[]>(addRecentProcessItem, [])
  expect(chosen.map((each) => each.ProcessAcceptanceItemID).join('')).toBe('CDEFGHIJAK')
})
