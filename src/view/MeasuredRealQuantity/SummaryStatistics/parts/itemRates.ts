import { ref, shallowRef, watch } from 'vue'
import { useLoader } from '@/components/list'
import { NativeUI } from '@/native/ui'
import type { MeasureItem } from '@/services/measuredQuantity'

interface Source<Row> {
  items: () => Promise<MeasureItem[]>
  /** The item to begin with; the first one where it is gone. */
  first?: string
  rates: (item: MeasureItem) => Promise<Row[]>
}

/** The pass rates of one measure item, which the user may change. */
export function useItemRates<Row>({ items: loadItems, first, rates: loadRates }: Source<Row>) {
  const item = shallowRef<MeasureItem>()
  /** The page covers itself once: for what it begins with. */
  const isOpening = ref(true)
  const manners = { silent: true, waiting: () => (isOpening.value ? '' : null) }
  const items = useLoader({ ...manners, load: loadItems })
  const rates = useLoader({ ...manners, query: () => item.value ?? null, load: loadRates })

  watch(
    () => items.data,
    (list = []) => {
      item.value = list.find(({ MeasureItemID }) => MeasureItemID === first) ?? list[0]
    },
  )
  watch(
    () => rates.data,
    () => {
      isOpening.value = false
    },
  )

  return {
    items,
    rates,
    get item() {
      return item.value
    },
    async switchItem() {
      const chosen = await NativeUI.showList(items.data ?? [], 'MeasureItemName')
      if (!chosen) return
      item.value = chosen
      // Whoever chooses the same one again wants its newest rates.
      rates.reload()
    },
  }
}

export type ItemRates<Row> = ReturnType<typeof useItemRates<Row>>
