import { reactive } from 'vue'
import { shell } from '@shell'
import { isOffline } from '@/app/online'
import {
  type CheckItemNode,
  checkItemTree,
  CLASS_STATUS,
  classItems,
  type ClassResults,
  type ClassState,
  classTotal,
  InspectionBatchGetInspectionBatchChildInfo,
  layResults,
  MEASURING,
  rollUp,
  type TemplateClass,
} from '@/services/specialInspection'

export const measureTipText = '请到pc添加记录明细'

const NOTHING: ClassResults = {
  InspectionBatchChildList: null,
  InspectionBatchDetailList: null,
  InspectionBatchMeasureDetailList: null,
  InspectionBatchMeasureImgList: null,
}

/** Of a batch on which nobody has worked yet, a server may have nothing to say. */
export const childInfo = async (PostContent: { InspectionBatchID: string; InspectionTemplateChildID?: string }) =>
  (await InspectionBatchGetInspectionBatchChildInfo({ PostContent })) ?? NOTHING

/** The classes of a batch: how far each is, and its items with their results once it has been opened. */
export function useClasses(InspectionBatchID: string) {
  const comprehensiveGroup = reactive<Record<string, ClassState>>({})
  const inspection = reactive<Record<string, CheckItemNode[]>>({})
  /** Those whose results haven't come. */
  const unread = new Set<string>()

  function layStates({ InspectionBatchChildList }: ClassResults) {
    for (const state of InspectionBatchChildList ?? []) {
      const held = comprehensiveGroup[state.InspectionTemplateChildID ?? '']
      if (held) Object.assign(held, state)
    }
  }

  /** Adds up what the items of a class have come to. */
  function countScore({ InspectionTemplateChildID: id, ScoringType }: TemplateClass) {
    rollUp(inspection[id]!)
    comprehensiveGroup[id]!.TotalScore = classTotal(inspection[id]!, Number(ScoringType))
  }

  async function loadResults(part: TemplateClass, silent = false) {
    const { InspectionTemplateChildID } = part
    unread.add(InspectionTemplateChildID)
    if (isOffline()) return
    const results = await childInfo({ InspectionBatchID, InspectionTemplateChildID })
    unread.delete(InspectionTemplateChildID)
    layResults(inspection[InspectionTemplateChildID]!, Number(part.ScoringType), results)
    layStates(results)
    const measured = results.InspectionBatchMeasureDetailList ?? []
    if (measured.length || results.InspectionBatchDetailList?.length) countScore(part)
    const lacksRecord = Number(part.ScoringType) === MEASURING && measured.some(({ IsRecord }) => !IsRecord)
    if (lacksRecord && !silent) shell.toast(measureTipText)
  }

  return {
    comprehensiveGroup,
    inspection,
    countScore,
    loadResults,
    /** Nothing is known of any class yet. */
    begin(classes: readonly TemplateClass[]) {
      for (const { InspectionTemplateChildID: id } of classes) {
        comprehensiveGroup[id] = { TotalScore: null, Status: CLASS_STATUS.OPEN, Weights: null }
      }
    },
    async loadStates() {
      const results = await childInfo({ InspectionBatchID })
      // These are read again when they are opened next: a colleague has gone on with them, or the total that comes with
      // an open one is that of its last submission.
      for (const { InspectionTemplateChildID: id = '', Status } of results.InspectionBatchChildList ?? [])
        if (comprehensiveGroup[id]?.Status !== Status || Status === CLASS_STATUS.OPEN) unread.add(id)
      layStates(results)
    },
    isBuilt: ({ InspectionTemplateChildID: id }: TemplateClass) => id in inspection,
    isRead: ({ InspectionTemplateChildID: id }: TemplateClass) => id in inspection && !unread.has(id),
    async build({ InspectionTemplateChildID: id, ScoringType }: TemplateClass) {
      inspection[id] = checkItemTree(await classItems(id), Number(ScoringType))
    },
  }
}
