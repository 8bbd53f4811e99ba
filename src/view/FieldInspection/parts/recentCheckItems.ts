import { useRecentChoices } from '@/components/chooser'
import type { CheckItemWithParent } from '@/services/checkItems'

const withPath = (item: CheckItemWithParent) => ({
  ...item,
  showText: [item.ProfessionName, item.ParentCheckItemFullName, item.CheckItemName].join('>'),
})

export const useRecentCheckItems = () =>
  useRecentChoices('LAST_CHECK_ITEM_DATA', 'CheckItemID', { most: 10, lasting: true, read: withPath })
