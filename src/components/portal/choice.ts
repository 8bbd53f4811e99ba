import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { NativeUI } from '@/native/ui'
import { whileWaiting } from '@/native/waiting'
import { usePlace } from './place'
import { newestTask, whenShown } from './whenShown'

/** How a failure is told, beside what the page shows, and where the error log finds it. */
interface Telling {
  toast?: string
  line?: string
}

interface Options<Choice, Data> {
  isVisible: () => boolean
  /** All that the project has to choose from. */
  list: (ProID: string) => Promise<Choice[]>
  /** The field by which the user knows them. */
  name: keyof Choice & string
  /** What the user reads when there is nothing to choose. */
  none: string
  /** Comes up at each showing that finds nothing. */
  noneFound?: string
  /** With which one to begin; without it, the first. */
  first?: (choices: readonly Choice[]) => Choice | undefined
  load: (choice: Choice, ProID: string) => Promise<Data>
  /** A choice covers the page until its data are there. */
  isCovered?: boolean
  /** What is in sight goes when that of the next choice doesn't come. */
  forget?: boolean
  failures?: { list?: Telling; data?: Telling }
}

/** A tab that shows one thing of several: the first when it comes into sight, and then what the user chooses. */
export function usePortalChoice<Choice extends object, Data>(options: Options<Choice, Data>) {
  const { list, name, none, noneFound, first = ([one]) => one, load, isCovered, forget, failures = {} } = options
  const { ProID } = usePlace()
  const choices = shallowRef<Choice[]>()
  const chosen = shallowRef<Choice>()
  const shown = shallowRef<{ choice: Choice; data: Data }>()
  const isPending = ref(false)
  /** Repeats what has failed. */
  const retry = shallowRef<() => void>()
  const beginTask = newestTask()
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
      retry.value = () => void whileWaiting(() => show(choice))
    }
    if (isNewest()) isPending.value = false
  }

  async function begin() {
    if (!ProID) choices.value = []
    if (!ProID || isLoad) return
    retry.value = undefined
    try {
      await whileWaiting(async () => {
        choices.value = await list(ProID)
        const choice = first(choices.value)
        // An earlier showing may have been faster.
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

  whenShown(options.isVisible, begin)

  return {
    get title() {
      return title.value
    },
    get data() {
      return shown.value?.data
    },
    /** The data are still those of an earlier choice. */
    get isPending() {
      return isPending.value
    },
    get chosen() {
      return chosen.value
    },
    /** Whose data are in sight. */
    get shownName() {
      return shown.value && nameOf(shown.value.choice)
    },
    get retry() {
      return retry.value
    },
    async choose() {
      if (!choices.value?.length) return shell.toast(`${none}！`)
      const wanted = await NativeUI.showList(choices.value, name)
      if (wanted) await (isCovered ? whileWaiting(() => show(wanted)) : show(wanted))
    },
  }
}

export type PortalChoice = Pick<ReturnType<typeof usePortalChoice>, 'title' | 'data' | 'shownName' | 'retry' | 'choose'>
