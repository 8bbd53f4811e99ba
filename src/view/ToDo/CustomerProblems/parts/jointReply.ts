import { computed, ref, shallowRef, watch } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { warnIfOffline } from '@/app/online'
import { isRecordAlreadyHandledError, refusalOf } from '@/app/request'
import { newSaveLocalTime } from '@/components/form'
import type { List, ListSelection } from '@/components/list'
import { NativeUI } from '@/native/ui'
import { createTapGuard, runWithWaitingLayer } from '@/native/waiting'
import {
  HomeCheckProblemPendingRetest,
  HOUSE_PROBLEM_STEP,
  type HomeCheckProblemModel,
  deleteStoredHouseProblems,
  type StoredHouseFilter,
  storedHouseProblemIds,
} from '@/services/houseProblems'
import { readHouseProblemBeforeStep } from '@/services/houseProblems/happenings'
import { noteAcceptedRecordChanges } from '@/sync/changedHere'

/**
 * The `saveLocalTime` of each reply that got no response, by the problem's id. The next reply to this problem uses the
 * same value, so that it replaces the first reply on the server.
 */
const unanswered = new Map<string, string>()

async function replyTo(CheckProblemID: string, Content: string) {
  try {
    // The list shows the phone's copies: a colleague may have returned the problem since, or another firm has it.
    const { allowsStep } = await readHouseProblemBeforeStep(CheckProblemID, HOUSE_PROBLEM_STEP.REPLY)
    if (allowsStep) {
      const saveLocalTime = unanswered.get(CheckProblemID) ?? newSaveLocalTime()
      unanswered.set(CheckProblemID, saveLocalTime)
      await HomeCheckProblemPendingRetest({
        saveLocalTime,
        PostContent: {
          HomeProblemTrackingModel: { CheckProblemID, Content, HomeProblemTrackingType: HOUSE_PROBLEM_STEP.REPLY },
          HomeProblemTrackingImgList: [],
        },
      })
    }
    unanswered.delete(CheckProblemID)
  } catch (error) {
    logFailure(error)
    if (refusalOf(error)) unanswered.delete(CheckProblemID)
    if (!isRecordAlreadyHandledError(error)) return
  }
  noteAcceptedRecordChanges(CheckProblemID)
  await deleteStoredHouseProblems([CheckProblemID]).catch(logFailure)
}

/** Lets the user tick several problems, also ones that the list hasn't loaded yet, and send the same reply to all. */
export function useJointHouseReply(
  list: List<HomeCheckProblemModel>,
  filter: () => StoredHouseFilter | null,
  reload: () => void,
) {
  const isChoosing = ref(false)
  const ticked = shallowRef<ReadonlySet<string>>(new Set())
  /** Ids of all problems that match the filter and its search text. */
  const everything = shallowRef<readonly string[]>([])
  const isComplete = computed(() => everything.value.length > 0 && everything.value.every((id) => ticked.value.has(id)))
  const has = ({ HomeCheckProblemID }: Readonly<HomeCheckProblemModel>) => ticked.value.has(HomeCheckProblemID)

  async function begin() {
    const wanted = filter()
    everything.value = wanted ? await storedHouseProblemIds(wanted) : []
    isChoosing.value = true
  }

  function clear() {
    ticked.value = new Set()
  }

  function end() {
    clear()
    isChoosing.value = false
  }

  function toggle({ HomeCheckProblemID }: Readonly<HomeCheckProblemModel>) {
    const next = new Set(ticked.value)
    if (!next.delete(HomeCheckProblemID)) next.add(HomeCheckProblemID)
    ticked.value = next
  }

  /** Problems that the search hides stay ticked or unticked. */
  function toggleAll() {
    const next = new Set(ticked.value)
    const change = isComplete.value ? 'delete' : 'add'
    for (const id of everything.value) next[change](id)
    ticked.value = next
  }

  const selection: ListSelection<HomeCheckProblemModel> = {
    get rows() {
      return list.rows.filter(has)
    },
    get rowsInTickedOrder() {
      return list.rows.filter(has)
    },
    get all() {
      return isComplete.value
    },
    allows: () => true,
    has,
    toggle,
    toggleAll,
    clear,
  }

  const once = createTapGuard()

  async function askAndReply() {
    const text = await NativeUI.showInput('请输入整改内容').catch(() => null)
    if (text === null) return
    if (!text.trim()) return shell.toast('请输入整改内容')
    const chosen = [...ticked.value]
    await runWithWaitingLayer(async (tell) => {
      for (const [index, id] of chosen.entries()) {
        tell(`${index + 1}/${chosen.length}`)
        await replyTo(id, text)
      }
    })
    end()
    reload()
  }

  async function reply() {
    if (!ticked.value.size) return shell.toast('请选择需要整改的问题')
    if (warnIfOffline()) return
    await once(askAndReply)
  }

  // Unticks the problems that a changed filter hides, so that the user doesn't reply to them by mistake. Those that only
  // the search hides keep their ticks.
  watch(filter, async (newFilter) => {
    if (!isChoosing.value || !newFilter) return clear()
    const [matches, allowed] = await Promise.all([newFilter, { ...newFilter, search: '' }].map(storedHouseProblemIds))
    if (filter() !== newFilter) return
    everything.value = matches!
    ticked.value = new Set(allowed!.filter((id) => ticked.value.has(id)))
  })
  return { isChoosing, selection, count: computed(() => ticked.value.size), begin, end, reply }
}
