import { computed, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import { isOffline, useReconnection } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  INSPECTION_BATCH_STATUS,
  readInspectionTemplateClasses,
  compositeBatchScore,
  downloadInspectionBatches,
  type ScoredClass,
  type InspectionTemplateClass,
} from '@/services/specialInspection'
import { logAndToastFailure } from './acting'
import { useInspectionClasses } from './classes'
import { downloadBatchPhotos, type EditedInspectionBatch, readEditedInspectionBatch } from './openBatch'
import { useItemProblemCounts } from './problemNumber'

async function classesOf(batch: EditedInspectionBatch): Promise<InspectionTemplateClass[]> {
  try {
    return batch.InspectionTemplateID ? await readInspectionTemplateClasses(batch) : []
  } catch (error) {
    shell.toast('无模板分类信息')
    throw error
  }
}

function useRights(currentBatch: Readonly<{ value: EditedInspectionBatch | null }>) {
  const me = signedInUser()?.ID ?? 'nobody'
  return {
    /** Whether the user is an inspector of the batch. */
    jurisdiction: computed(() => Boolean(currentBatch.value?.PrincipalID?.toLowerCase().includes(me))),
    editBatchPower: computed(() => Boolean(currentBatch.value?.PrincipalID?.includes(me))),
    isDoneState: computed(() => currentBatch.value?.Status === INSPECTION_BATCH_STATUS.FINISHED),
  }
}

/** The batch on the inspection page, with a tab for each class and one for the whole batch. */
export function useInspectionPage(InspectionBatchID: string) {
  /** Whether the phone has had a network since the page was opened. Before that, nothing can be scored or saved. */
  const haveNetwork = ref(!isOffline())
  const currentBatch = ref<EditedInspectionBatch | null>(null)
  const classes = shallowRef<readonly InspectionTemplateClass[]>()
  const currentTab = ref(0)
  const currentClass = computed(() => classes.value?.[currentTab.value])
  const failure = ref('')
  const held = useInspectionClasses(InspectionBatchID)
  const { draftNumber, getDrafts, getProblemNumber } = useItemProblemCounts(InspectionBatchID, held.inspection)

  /** Reads the results of the open class from the server if they are missing or out of date. */
  async function readOpenClass() {
    const part = currentClass.value
    if (!part || held.isRead(part)) return
    try {
      if (!held.isBuilt(part)) await held.build(part)
      void getProblemNumber()
      await held.loadResults(part)
    } catch (error) {
      showAndLogFailure(error)
    }
  }

  async function readAgain() {
    const batch = await readEditedInspectionBatch(InspectionBatchID, haveNetwork.value)
    currentBatch.value = batch
    if (haveNetwork.value)
      downloadBatchPhotos(currentBatch.value.ImageList).catch((error: unknown) => logAndToastFailure(error))
    void getDrafts()
    return batch
  }

  async function readAll() {
    failure.value = ''
    try {
      const batch = await readAgain()
      const found = await classesOf(batch).catch((error: unknown) => {
        classes.value = []
        throw error
      })
      held.begin(found)
      classes.value = found
      if (!isOffline()) await held.loadStates()
    } catch (error) {
      failure.value = '获取批次信息失败'
      return logAndToastFailure(error, failure.value)
    }
    // Reads the class of the current tab, not of the first one: the user may have tapped a tab during the loading.
    await readOpenClass()
  }

  useReconnection(() => {
    const isComplete = haveNetwork.value && !failure.value
    haveNetwork.value = true
    void (isComplete ? readOpenClass() : readAll())
  })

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
    load: () => runWithWaitingLayer(readAll),
    async openTab(index: number) {
      currentTab.value = index
      await runWithWaitingLayer(readOpenClass)
    },
    readAgain,
    ...useRights(currentBatch),
    /** The ids of the open class, which are sent with each result. */
    scoredClass: (): ScoredClass => ({
      InspectionBatchID,
      InspectionTemplateID: currentBatch.value!.InspectionTemplateID,
      InspectionTemplateChildID: currentClass.value!.InspectionTemplateChildID,
    }),
    /** After a refusal, reads the class again: if a colleague has submitted it, the buttons for results disappear. */
    noteRefusal(error: unknown, part: InspectionTemplateClass) {
      if (refusalOf(error)) held.loadResults(part, true).catch((late: unknown) => logAndToastFailure(late))
    },
    /** After a refusal, reads the batch and the states of its classes again: a colleague may have changed them. */
    followOthers(error: unknown) {
      const follow = async () => {
        await held.loadStates()
        await downloadInspectionBatches()
        await readAgain()
        await readOpenClass()
      }
      if (refusalOf(error)) follow().catch((late: unknown) => logAndToastFailure(late))
    },
    /** Reads the results of the open class again. */
    async getAlreadyCheckItemData(silent = false) {
      const part = currentClass.value
      if (!part || !held.isBuilt(part)) return
      await runWithWaitingLayer(() => held.loadResults(part, silent)).catch((error: unknown) =>
        logAndToastFailure(error),
      )
    },
    CompositeScore: computed(() =>
      currentBatch.value ? compositeBatchScore(currentBatch.value, Object.values(held.comprehensiveGroup)) : '',
    ),
  }
}

export type InspectionPage = ReturnType<typeof useInspectionPage>
