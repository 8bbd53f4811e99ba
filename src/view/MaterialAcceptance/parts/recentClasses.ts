import { shallowRef } from 'vue'
import { NativeUtil } from '@/native'
import type { MaterialType } from '@/services/materialAcceptance/classes'
import { distinct } from '@/utils'

const KEY = 'LATELY_SELECT_LIST'
const MOST = 10

/** Some hold their class in a record of its own. */
type Stored = MaterialType & { obj?: MaterialType }

function read(entry: Stored) {
  const row = { ...entry, ...entry.obj }
  return {
    ...row,
    id: entry.MaterialTypeID || row.MaterialTypeID,
    name: entry.MaterialTypeName || row.MaterialTypeName,
  }
}

/** The classes chosen lately, the newest first. They stay on the phone. */
export function useRecentClasses() {
  const classes = shallowRef((NativeUtil.storage<Stored[]>(KEY) ?? []).map(read))

  function keep(next: MaterialType[]) {
    classes.value = next.map(read)
    NativeUtil.storage(KEY, next)
  }

  return {
    get list() {
      return classes.value
    },
    add: (chosen: MaterialType) => keep(distinct([chosen, ...classes.value], 'MaterialTypeID').slice(0, MOST)),
    drop: (id: string) => keep(classes.value.filter(({ MaterialTypeID }) => MaterialTypeID !== id)),
  }
}
