import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { noteFailedTap } from '@/app/errorLog'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { whileWaiting } from '@/native/waiting'
import {
  BATCH_STATUS,
  classesOfBatch,
  compositeScore,
  fetchBatches,
  type ScoredClass,
  type TemplateClass,
} from '@/services/specialInspection'
import { logAndTell } from './acting'
import { useClasses } from './classes'
import { keepPhotos, type OpenBatch, readBatch } from './openBatch'
import { useProblemNumber } from './problemNumber'

/** The classes of the template, in their order. */
async function classesOf(batch: OpenBatch): Promise<TemplateClass[]> {
  try {
    return batch.InspectionTemplateID ? await classesOfBatch(batch) : []
  } catch (error) {
    shell.toast('无模板分类信息')
    throw error
  }
}

/** What the user may do with the batch. */
function useRights(currentBatch: Readonly<{ value: OpenBatch | null }>) {
  const me = signedInUser()?.ID ?? 'nobody'
  return {
    /** He inspects it. */
    jurisdiction: computed(() => Boolean(currentBatch.value?.PrincipalID?.toLowerCase().includes(me))),
    editBatchPower: computed(() => Boolean(currentBatch.value?.PrincipalID?.includes(me))),
    isDoneState: computed(() => currentBatch.value?.Status === BATCH_STATUS.FINISHED),
  }
}

/** The batch that is inspected on this page, a tab for each class and one for the batch as a whole. */
export function useInspection(InspectionBatchID: string) {
  /** As the page began: without a network nobody knows what was scored before, so nobody scores on top of it. */
  const haveNetwork = !isOffline()
  const currentBatch = ref<OpenBatch | null>(null)
  const classes = shallowRef<readonly TemplateClass[]>()
  const currentTab = ref(0)
  const currentClass = computed(() => classes.value?.[currentTab.value])
  const failure = ref('')
  const held = useClasses(InspectionBatchID)
  const { draftNumber, getDrafts, getProblemNumber } = useProblemNumber(InspectionBatchID, held.inspection)

  /** Shows a class as it stands; the first time with what the server knows of it. */
  async function openTab(index: number) {
    currentTab.value = index
    const part = currentClass.value
    if (!part || held.isRead(part)) return
    await whileWaiting(async () => {
      if (!held.isBuilt(part)) await held.build(part)
      void getProblemNumber()
      await held.loadResults(part)
    }).catch(noteFailedTap)
  }

  async function readAgain() {
    const batch = await readBatch(InspectionBatchID, haveNetwork)
    currentBatch.value = batch
    if (haveNetwork) keepPhotos(currentBatch.value.ImageList).catch((error: unknown) => logAndTell(error))
    void getDrafts()
    return batch
  }

  async function load() {
    failure.value = ''
    try {
      await whileWaiting(async () => {
        const batch = await readAgain()
        const found = await classesOf(batch).catch((error: unknown) => {
          classes.value = []
          throw error
        })
        held.begin(found)
        classes.value = found
        if (!isOffline()) await held.loadStates()
      })
      // The tabs stand before all is read, and somebody may have tapped one.
      await openTab(currentTab.value)
    } catch (error) {
      failure.value = '获取批次信息失败'
      logAndTell(error, failure.value)
    }
  }

  return {
    InspectionBatchID,
    haveNetwork,
    currentBatch,
    classes,
    currentTab,
    currentClass,
    failure,
    ...held,
    draftNumber,
    getProblemNumber,
    load,
    openTab,
    readAgain,
    ...useRights(currentBatch),
    /** The open one, as results name it. */
    scoredClass: (): ScoredClass => ({
      InspectionBatchID,
      InspectionTemplateID: currentBatch.value!.InspectionTemplateID,
      InspectionTemplateChildID: currentClass.value!.InspectionTemplateChildID,
    }),
    /** A colleague may have submitted the class: then it takes no more results, and its buttons go. */
    noteRefusal(error: unknown, part: TemplateClass) {
      if (refusalOf(error)) held.loadResults(part, true).catch((late: unknown) => logAndTell(late))
    },
    /** The same for the batch as a whole: it and its classes show as they are now. */
    followOthers(error: unknown) {
      const follow = async () => {
        await held.loadStates()
        await fetchBatches()
        await readAgain()
      }
      if (refusalOf(error)) follow().catch((late: unknown) => logAndTell(late))
    },
    /** The results of the open class, anew. */
    async getAlreadyCheckItemData(silent = false) {
      const part = currentClass.value
      if (!part || !held.isBuilt(part)) return
      await whileWaiting(() => held.loadResults(part, silent)).catch((error: unknown) => logAndTell(error))
    },
    CompositeScore: computed(() =>
      currentBatch.value ? compositeScore(currentBatch.value, Object.values(held.comprehensiveGroup)) : '',
    ),
  }
}

export type Inspection = ReturnType<typeof useInspection>
