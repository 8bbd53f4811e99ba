import { ref, shallowRef, watch } from 'vue'
import { useLoader } from '@/components/list'
import { NativeUI } from '@/native/ui'
import type { MeasureItem } from '@/services/measuredQuantity'

interface Source<Row> {
  items: () => Promise<MeasureItem[]>
  /** Id of the item shown first. If it doesn't exist, the first item of the list is shown. */
  first?: string
  rates: (item: MeasureItem) => Promise<Row[]>
}

/** Loads the pass rates of one measure item. The user can switch to another item. */
export function useMeasureItemPassRates<Row>({ items: loadItems, first, rates: loadRates }: Source<Row>) {
  const item = shallowRef<MeasureItem>()
  /** True until the first rates have loaded. Later loading shows no waiting layer. */
  const isOpening = ref(true)
  const loadingOptions = { silent: true, waiting: () => (isOpening.value ? '' : null) }
  const items = useLoader({ ...loadingOptions, load: loadItems })
  const rates = useLoader({ ...loadingOptions, query: () => item.value ?? null, load: loadRates })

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
      // Loads the newest rates even if the user has chosen the same item again.
      rates.reload()
    },
  }
}

export type MeasureItemPassRates<Row> = ReturnType<typeof useMeasureItemPassRates<Row>>
