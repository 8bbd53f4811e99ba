import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { useReconnection } from '@/app/online'
import { NativeUI } from '@/native/ui'
import { runWithWaitingLayer } from '@/native/waiting'
import { usePortalProject } from './place'
import { createNewestTaskCheck, runWhenVisible } from './whenShown'

/** The toast for a failure, in addition to the notice on the page, and its label in the error log. */
interface Telling {
  toast?: string
  line?: string
}

interface Options<Choice, Data> {
  isVisible: () => boolean
  /** Loads everything that can be chosen in the project. */
  list: (ProID: string) => Promise<Choice[]>
  /** The field with the name that the user sees. */
  name: keyof Choice & string
  /** The title if there is nothing to choose. */
  none: string
  /** The toast when the tab is shown for a project in which there is nothing to choose. */
  noneFound?: string
  /** Returns the choice to begin with. By default this is the first. */
  first?: (choices: readonly Choice[]) => Choice | undefined
  load: (choice: Choice, ProID: string) => Promise<Data>
  /** Shows a waiting layer while the data of a new choice load. */
  isCovered?: boolean
  /** Removes the old data if those of a new choice can't be loaded. */
  forget?: boolean
  failures?: { list?: Telling; data?: Telling }
}

/**
 * The state of a tab that shows one of several things, such as one contract section, and lets the user choose another.
 */
export function usePortalTabChoice<Choice extends object, Data>(options: Options<Choice, Data>) {
  const { list, name, none, noneFound, first = ([one]) => one, load, isCovered, forget, failures = {} } = options
  const { ProID } = usePortalProject()
  const choices = shallowRef<Choice[]>()
  const chosen = shallowRef<Choice>()
  const shown = shallowRef<{ choice: Choice; data: Data }>()
  const isPending = ref(false)
  /** Repeats the failed request. Undefined if no request has failed. */
  const retry = shallowRef<() => void>()
  const beginTask = createNewestTaskCheck()
  let isLoad = false

  const nameOf = (choice: Choice) => String(choice[name] ?? '')
  const title = computed(() => (chosen.value ? nameOf(chosen.value) : choices.value ? none : ''))

  async function show(choice: Choice) {
    const isNewest = beginTask()
    chosen.value = choice
    isPending.value = true
    retry.value = undefined
    try {
      const data = await load(choice, ProID!)
      if (isNewest()) shown.value = { choice, data }
    } catch (error) {
      logFailure(error, failures.data?.line)
      if (!isNewest()) return
      if (failures.data?.toast) shell.toast(failures.data.toast)
      if (forget) shown.value = undefined
      retry.value = () => void runWithWaitingLayer(() => show(choice))
    }
    if (isNewest()) isPending.value = false
  }

  async function begin() {
    if (!ProID) choices.value = []
    if (!ProID || isLoad) return
    retry.value = undefined
    try {
      await runWithWaitingLayer(async () => {
        choices.value = await list(ProID)
        const choice = first(choices.value)
        // If the tab is shown twice quickly, two lists are loaded: the second to arrive must not replace the choice.
        if (!choice || isLoad) return
        isLoad = true
        await show(choice)
      })
      if (!isLoad && noneFound) shell.toast(noneFound)
    } catch (error) {
      choices.value ??= []
      logFailure(error, failures.list?.line)
      if (failures.list?.toast) shell.toast(failures.list.toast)
      if (!isLoad) retry.value = () => void begin()
    }
  }

  runWhenVisible(options.isVisible, begin)
  useReconnection(() => retry.value?.())

  return {
    get title() {
      return title.value
    },
    get data() {
      return shown.value?.data
    },
    /** True while the data of a new choice load: `data` still belong to the previous one. */
    get isPending() {
      return isPending.value
    },
    get chosen() {
      return chosen.value
    },
    /** The name of the choice whose data are shown. */
    get shownName() {
      return shown.value && nameOf(shown.value.choice)
    },
    get retry() {
      return retry.value
    },
    /** Loads the data of the choice again, after they have changed. */
    reload() {
      if (chosen.value) void show(chosen.value)
    },
    async choose() {
      if (!choices.value?.length) return shell.toast(`${none}！`)
      const wanted = await NativeUI.showList(choices.value, name)
      if (wanted) await (isCovered ? runWithWaitingLayer(() => show(wanted)) : show(wanted))
    },
  }
}

export type PortalTabChoice = Pick<
  ReturnType<typeof usePortalTabChoice>,
  'title' | 'data' | 'shownName' | 'retry' | 'choose'
>
