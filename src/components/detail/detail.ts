import { watch } from 'vue'
import type { Json } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { reportRecordChange, useRecordChange } from '@/app/recordChange'
import { mayDataBeOutdated, type Loader, type LoadingOptions, useLoader } from '@/components/list/loader'
import { useQuery } from '@/router/query'

export interface DetailOptions<Data> extends LoadingOptions {
  /**
   * The record's id. With it, this page tells all other pages of a change, and loads the record again after a change on
   * another page. The user may open a record twice, the second time from a message.
   */
  id?: string
  /** For a record read from the phone's copy: updates the copy after a change on another page. */
  updateCopy?: () => Promise<unknown>
  /** Loads the record from the server, from the phone or from what the opener has passed on. */
  load: () => Promise<Data>
  /** Events with which pages opened from here report a change to the record. */
  reloadOn?: readonly (string | number)[]
  /**
   * Returns what the opener receives about the changed record. Without it the opener learns only that there was a
   * change.
   */
  dataForOpener?: (data: Data) => unknown
  /** Sent to the opener if the page closes before the changed record has loaded: fields such as the record's id. */
  recordKey?: object
  /** The page and event that are told of a change, instead of the query's `parent` and `call`. */
  opener?: { path: string; event: string | number }
  /**
   * Whether the record differs from the one first shown, so that the opener must be told. Without it every reload event
   * counts as a change.
   */
  differs?: (now: Data, first: Data) => boolean
}

export interface Detail<Data> extends Loader<Data> {
  /** Call it after this page has changed the record: reloads the record, and tells the opener when the page closes. */
  noteChange(): void
}

/** Loads the record of a detail page. If the record was changed, the opener is told when the page closes. */
export function useRecordDetail<Data>({
  id,
  updateCopy,
  reloadOn = [],
  dataForOpener,
  recordKey,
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

  function noteChange() {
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
    first !== undefined && loader.data !== undefined && (mayDataBeOutdated(loader) || differs!(loader.data, first))

  function tellOpener() {
    if (!(hasChanged || (differs && isNews()))) return
    const { data } = loader
    // Doesn't send the old record if the changed one hasn't been loaded yet.
    reportRecordChange(id, parent, call, (data !== outdated ? dataForOpener?.(data!) : recordKey) as Json)
  }

  const reload = differs ? loader.reload : noteChange
  for (const event of reloadOn) useEvent(event, reload)
  useEvent(EventUtil.ENUMS.BACK_BUTTON, tellOpener)
  useRecordChange(
    (changed) => changed === id,
    async () => {
      await updateCopy?.().catch(logFailure)
      // Doesn't tell the opener of this change when the page closes: it has heard of it.
      first = undefined
      loader.reload()
    },
  )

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
    noteChange,
  }
}
