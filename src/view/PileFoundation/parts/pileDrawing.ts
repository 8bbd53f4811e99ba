import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { choose, usePageOpenerWithChangeListener } from '@/components/choose'
import { textUnlessRefused } from '@/components/failure'
import { useLoader } from '@/components/list'
import { usePanelBackKey } from '@/components/panel'
import type { PlanPlace } from '@/components/planMarks'
import { NativeUtil } from '@/native'
import { runWithWaitingLayer } from '@/native/waiting'
import { findPileDrawing, type PileDrawing, type NewPilePosition, readPileMarks } from '@/services/pileFoundation'
import { pileDrafts } from '@/services/pileFoundation/drafts'
import { currentProject } from '@/services/projects'

const LAST_DRAWING = 'LAST_DRAWING'
const SESSION_READ_KEY = '_p_i_s_r_'

/**
 * Returns the drawing that the user has chosen last if it belongs to the project, otherwise the project's first
 * drawing.
 */
async function findDrawing(ProID: string): Promise<PileDrawing | null> {
  const last = await findPileDrawing(ProID, NativeUtil.storage<string>(LAST_DRAWING))
  if (last) return last
  NativeUtil.removeStorage(LAST_DRAWING)
  return findPileDrawing(ProID, null)
}

/** The drawing with its piles, and the point that the user has tapped to accept another pile. */
export function usePileDrawing() {
  const ProID = currentProject()?.ProID ?? ''
  const chosen = shallowRef<PileDrawing>()
  const first = useLoader({ load: () => findDrawing(ProID), failure: '获取桩基图失败' })
  const drawing = computed(() => chosen.value ?? first.data ?? undefined)
  const marks = useLoader({
    query: () => drawing.value?.ProjectPicID ?? null,
    load: readPileMarks,
    failure: textUnlessRefused('获取标记位置失败'),
  })

  const pending = shallowRef<PlanPlace | null>(null)
  const isAsking = ref(false)
  const drafts = ref(0)

  function drop() {
    pending.value = null
    isAsking.value = false
  }
  watch(() => drawing.value?.ProjectPicID, drop)
  watch(
    () => marks.data,
    () => {
      // Keeps a point that the user has just tapped: the marks also load by themselves when a network comes.
      if (!isAsking.value) drop()
    },
  )
  usePanelBackKey(() => isAsking.value, drop)

  /** Shows one waiting layer until both the drawing and its marks have loaded. */
  void runWithWaitingLayer(
    () =>
      new Promise<void>((resolve) => {
        watch(
          () => first.loading || marks.loading,
          (isBusy) => {
            if (!isBusy) resolve()
          },
        )
        onScopeDispose(resolve)
      }),
  )

  const countDrafts = async () => {
    drafts.value = (await pileDrafts.find({ ProjectID: ProID }).catch(() => [])).length
  }
  void countDrafts()
  const open = usePageOpenerWithChangeListener('_p_i_r_l_', () => {
    void countDrafts()
    marks.reload()
  })

  return {
    first,
    drawing,
    marks,
    pending,
    isAsking,
    drafts,
    drop,

    place(at: PlanPlace) {
      pending.value = at
      isAsking.value = true
    },

    async chooseDrawing() {
      const picked = await choose<PileDrawing>('pileFoundationImgList', {}, '_p_i_c_p_')
      if (!picked) return
      NativeUtil.storage(LAST_DRAWING, picked.ProjectPicID)
      chosen.value = picked
      isAsking.value = false
      // Reloads the marks even if the user has chosen the same drawing again.
      marks.reload()
    },

    openDrafts: () => open('draftList', { only: 'getPileFoundationDraft' }),
    openPile: (id: string) => open('pileFoundationDetail', { id }),

    begin() {
      const { ProjectPicID, PicUrl, PicName, IncContractID, ContractName } = drawing.value!
      const { left, top } = pending.value!
      NativeUtil.session(SESSION_READ_KEY, {
        ProjectPicID,
        PicUrl,
        PicName,
        IncContractID,
        ContractName,
        ProjectPicTagJson: JSON.stringify({ left, top }),
      } satisfies NewPilePosition)
      isAsking.value = false
      open('pileFoundationAcceptance', { session: SESSION_READ_KEY })
    },
  }
}
