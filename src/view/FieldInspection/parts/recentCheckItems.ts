import { shallowRef } from 'vue'
import { NativeUtil } from '@/native'
import type { PlacedCheckItem } from '@/services/checkItems'
import { distinct } from '@/utils'

const KEY = 'LAST_CHECK_ITEM_DATA'
const MOST = 10

const withPath = (item: PlacedCheckItem) => ({
  ...item,
  showText: [item.ProfessionName, item.ParentCheckItemFullName, item.CheckItemName].join('>'),
})

/** The check items chosen lately, the newest first. They stay on the phone. */
export function useRecentCheckItems() {
  const items = shallowRef((NativeUtil.storage<PlacedCheckItem[]>(KEY) ?? []).map(withPath))

  function keep(next: PlacedCheckItem[]) {
    items.value = next.map(withPath)
    NativeUtil.storage(KEY, next)
  }

  return {
    items,
    add: (item: PlacedCheckItem) => keep(distinct([item, ...items.value], 'CheckItemID').slice(0, MOST)),
    remove: (item: PlacedCheckItem) => keep(items.value.filter((each) => each !== item)),
  }
}
