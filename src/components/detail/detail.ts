import { watch } from 'vue'
import type { Json } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { isUncertain, type Loader, type Manners, useLoader } from '@/components/list/loader'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

export interface DetailOptions<Data> extends Manners {
  /** From the server, from the phone, or from what the opener handed over. */
  load: () => Promise<Data>
  /** The events by which the pages that are opened here tell of a change. */
  reloadOn?: readonly (string | number)[]
  /** What the opener gets to know of the changed record; without it he is told no more than that it has changed. */
  answer?: (data: Data) => unknown
  /** What he gets in its place while the changed record is still on its way: enough to ask for it himself. */
  name?: object
  /** Who hears of a change, where `call` and `parent` don't name him; nobody when the path is empty. */
  opener?: { path: string; event: string | number }
  /** Whether the opener has to hear of what the page shows now; without it every reload counts as a change. */
  differs?: (now: Data, first: Data) => boolean
}

export interface Detail<Data> extends Loader<Data> {
  /** The page itself has changed the record. */
  changed(): void
}

/** A record on a page of its own. When the page closes after a change, its opener hears of it. */
export function useDetail<Data>({
  reloadOn = [],
  answer,
  name,
  opener,
  differs,
  ...options
}: DetailOptions<Data>): Detail<Data> {
  const query = useQuery({ call: 'text', parent: 'text' })
  const [call, parent] = opener ? [opener.event, opener.path] : [query.call, query.parent]
  const loader = useLoader(options)
  let hasChanged = false
  /** The record as it was before its last change. */
  let outdated: Data | undefined

  function changed() {
    hasChanged = true
    outdated = loader.data
    loader.reload()
  }

  let first: Data | undefined
  watch(
    () => loader.data,
    (data) => {
      first ??= data
    },
    { flush: 'sync' },
  )
  const isNews = () =>
    first !== undefined && loader.data !== undefined && (isUncertain(loader) || differs!(loader.data, first))

  function tellOpener() {
    if (!(hasChanged || (differs && isNews())) || !call || !parent) return
    const { data } = loader
    // While the changed record is still on its way, nobody gets the old one for it.
    NativeUtil.triggerIn(parent, call, (data !== outdated ? answer?.(data!) : name) as Json)
  }

  const reload = differs ? loader.reload : changed
  for (const event of reloadOn) useEvent(event, reload)
  useEvent(EventUtil.ENUMS.BACK_BUTTON, tellOpener)

  return {
    get data() {
      return loader.data
    },
    get loading() {
      return loader.loading
    },
    get outdated() {
      return loader.outdated
    },
    get failure() {
      return loader.failure
    },
    reload: loader.reload,
    retry: loader.retry,
    changed,
  }
}
