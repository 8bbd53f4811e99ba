import { reactive } from 'vue'
import { shell } from '@shell'
import { isOffline } from '@/app/online'
import {
  type CheckItemNode,
  checkItemTree,
  INSPECTION_CLASS_STATUS,
  readCheckItemsOfClass,
  type ClassResults,
  type InspectionClassState,
  inspectionClassScore,
  InspectionBatchGetInspectionBatchChildInfo,
  applyResultsToCheckItems,
  MEASURED_SCORING_TYPE,
  sumUpDeductions,
  type InspectionTemplateClass,
} from '@/services/specialInspection'

export const measureTipText = '请到pc添加记录明细'

const NOTHING: ClassResults = {
  InspectionBatchChildList: null,
  InspectionBatchDetailList: null,
  InspectionBatchMeasureDetailList: null,
  InspectionBatchMeasureImgList: null,
}

/** Reads the results of a batch or of one class. A server may return null for a batch without results. */
export const readInspectionClassResults = async (PostContent: {
  InspectionBatchID: string
  InspectionTemplateChildID?: string
}) => (await InspectionBatchGetInspectionBatchChildInfo({ PostContent })) ?? NOTHING

/** The states and scores of a batch's classes, and the items with results of the classes that were opened. */
export function useInspectionClasses(InspectionBatchID: string) {
  const comprehensiveGroup = reactive<Record<string, InspectionClassState>>({})
  const inspection = reactive<Record<string, CheckItemNode[]>>({})
  /** Ids of the classes whose results are missing or out of date. */
  const unread = new Set<string>()

  function applyStates({ InspectionBatchChildList }: ClassResults) {
    for (const state of InspectionBatchChildList ?? []) {
      const held = comprehensiveGroup[state.InspectionTemplateChildID ?? '']
      if (held) Object.assign(held, state)
    }
  }

  /** Calculates the score of a class from the results of its items. */
  function countScore({ InspectionTemplateChildID: id, ScoringType }: InspectionTemplateClass) {
    sumUpDeductions(inspection[id]!)
    comprehensiveGroup[id]!.TotalScore = inspectionClassScore(inspection[id]!, Number(ScoringType))
  }

  /** Reads the results of a class. While they are read again, the earlier ones still count as read. */
  async function loadResults(part: InspectionTemplateClass, silent = false) {
    const { InspectionTemplateChildID: id } = part
    if (isOffline()) return void unread.add(id)
    const request = { InspectionBatchID, InspectionTemplateChildID: id }
    const results = await readInspectionClassResults(request).catch((error: unknown) => {
      unread.add(id)
      throw error
    })
    unread.delete(id)
    applyResultsToCheckItems(inspection[id]!, Number(part.ScoringType), results)
    applyStates(results)
    const measured = results.InspectionBatchMeasureDetailList ?? []
    if (measured.length || results.InspectionBatchDetailList?.length) countScore(part)
    const lacksRecord = Number(part.ScoringType) === MEASURED_SCORING_TYPE && measured.some(({ IsRecord }) => !IsRecord)
    if (lacksRecord && !silent) shell.toast(measureTipText)
  }

  return {
    comprehensiveGroup,
    inspection,
    countScore,
    loadResults,
    /** Enters new classes as open, without a score, and with results still to be read. */
    begin(classes: readonly InspectionTemplateClass[]) {
      for (const { InspectionTemplateChildID: id } of classes) {
        if (id in comprehensiveGroup) continue
        comprehensiveGroup[id] = { TotalScore: null, Status: INSPECTION_CLASS_STATUS.OPEN, Weights: null }
        unread.add(id)
      }
    },
    async loadStates() {
      const results = await readInspectionClassResults({ InspectionBatchID })
      // Marks a class as out of date if a colleague has changed its state, or if it is open: the response then holds
      // the score of its last submission.
      for (const { InspectionTemplateChildID: id = '', Status } of results.InspectionBatchChildList ?? [])
        if (comprehensiveGroup[id]?.Status !== Status || Status === INSPECTION_CLASS_STATUS.OPEN) unread.add(id)
      applyStates(results)
    },
    isBuilt: ({ InspectionTemplateChildID: id }: InspectionTemplateClass) => id in inspection,
    isRead: ({ InspectionTemplateChildID: id }: InspectionTemplateClass) => !unread.has(id),
    async build({ InspectionTemplateChildID: id, ScoringType }: InspectionTemplateClass) {
      inspection[id] = checkItemTree(await readCheckItemsOfClass(id), Number(ScoringType))
    },
  }
}
