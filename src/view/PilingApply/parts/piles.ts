import { ref, toRaw } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import type { DocumentValues } from '@/components/approval'
import { choose, isChooserOpen } from '@/components/choose'
import { delaySubmitUntil } from '@/components/form/arriving'
import { NativeUtil } from '@/native'
import { askToConfirmLoss } from '@/native/confirming'
import { askWithoutWaitingLayer, runWithWaitingLayer } from '@/native/waiting'
import { PILE_STATUS } from '@/services/pileFoundation'
import { GetPilingApplyCurrentResponse, type FilledInValues, type PilingApplyModel } from '@/services/pilingApply'
import { isSameContent } from '@/utils/threeWay'
import type { PileDeclarationPhoto } from './body'
import { askDrawingPileCount } from './declaration'
import { filledInPiles, groupDeclaredPilesLater, type PileGroup, type ValuedPile } from './groups'
import type { PileAcceptancePhoto } from './pile'

const VALUES = '_p_a_s_s_'
const OFFERED = '_p_a_p_p_s_'

export interface FilledInPile {
  data: FilledInValues
  imgs: PileAcceptancePhoto[]
}

/** Adds a pile's photos to the declaration. Skips photos that the declaration already has. */
export function addPilePhotos(photos: PileDeclarationPhoto[], imgs: readonly PileAcceptancePhoto[]): void {
  const known = new Set(photos.flatMap(({ PilingAcceptanceImgID, target }) => [PilingAcceptanceImgID, target]))
  for (const { PilingAcceptanceID, PilingAcceptanceImgID, PicUrl, thumb, target: path } of imgs) {
    if (known.has(PilingAcceptanceImgID) || known.has(PicUrl)) continue
    photos.push({ PilingAcceptanceID, PilingAcceptanceImgID, thumb, path, target: PicUrl, label: '' })
  }
}

/**
 * The piles in the form of a declaration. `gather` loads the piles accepted for the chosen contract in the chosen
 * period.
 */
export function useDeclaredPiles(values: DocumentValues<PilingApplyModel>) {
  const groups = ref<PileGroup[]>([])
  let newest = 0
  let gathering = 0
  /** Noted at each change: comparing thousands of piles would hold up the page. */
  let hasChanged = false
  /** True while the piles are being replaced or a chooser page is open. No pile can be added or opened then. */
  const isBusy = () => gathering > 0 || isChooserOpen()

  /** Returns whether `gathered` may replace the piles. Asks the user if values would be lost. */
  async function mayReplaceBy(gathered: readonly PileGroup[]) {
    const filledIn = filledInPiles(gathered)
    const isKept = ({ list, PilingRadiusID, ImgCount, isCountTyped }: PileGroup) =>
      list.every((pile) => !pile.extendObj || filledIn.has(pile.PilingAcceptanceID)) &&
      (!isCountTyped ||
        gathered.some((group) => group.PilingRadiusID === PilingRadiusID && group.ImgCount === ImgCount))
    return (
      toRaw(groups.value).every(isKept) ||
      // If the user has tapped "提交" meanwhile, a waiting layer would cover the question.
      askWithoutWaitingLayer(() =>
        askToConfirmLoss('操作确认', '已存在桩基验收记录，再次获取将覆盖当前记录信息，是否继续'),
      )
    )
  }

  /** Returns false if the old piles stay: a form that waits to be sent isn't sent then. */
  async function replace(IncContractID: string, JobStartDate: string, JobEndDate: string) {
    const turn = ++newest
    gathering++
    const slashed = (day: string) => day.replaceAll('-', '/')
    try {
      const gathered = await runWithWaitingLayer(
        async () =>
          groupDeclaredPilesLater(
            await GetPilingApplyCurrentResponse({
              IncContractID,
              PilingAcceptanceStatus: PILE_STATUS.UNDECLARED,
              PilingAcceptanceUpdateTimeStart: `${slashed(JobStartDate)} 00:00:00`,
              PilingAcceptanceUpdateTimeEnd: `${slashed(JobEndDate)} 23:59:59`,
            }),
            toRaw(groups.value),
          ),
        '正在获取桩基信息，请稍后...',
      )
      if (turn !== newest) return true
      const isAgreed = await mayReplaceBy(gathered)
      if (isAgreed) groups.value = gathered
      return isAgreed
    } catch (error) {
      shell.toast(refusalOf(error)?.Msg || '获取失败')
      logFailure(error)
      return false
    } finally {
      gathering--
    }
  }

  async function gather() {
    const { IncContractID, JobStartDate, JobEndDate } = values.record
    if (values.isEdit || !IncContractID || !JobStartDate || !JobEndDate) return
    await delaySubmitUntil(replace(IncContractID, JobStartDate, JobEndDate))
  }

  return {
    groups,
    gather,
    /** Whether the user has changed a group or the values of a pile. */
    hasChanged: () => hasChanged,
    async setCount(group: PileGroup) {
      const count = await askDrawingPileCount()
      if (count === null) return
      Object.assign(group, { ImgCount: count, isCountTyped: true })
      hasChanged = true
    },
    async add(group: PileGroup) {
      if (isBusy()) return
      const known = new Set(group.list.map(({ PilingAcceptanceID }) => PilingAcceptanceID))
      NativeUtil.session(
        OFFERED,
        group.allSubList.filter(({ PilingAcceptanceID }) => !known.has(PilingAcceptanceID)),
      )
      const chosen = await choose<ValuedPile[]>('pilingApplyPileList', { session: OFFERED }, '_p_a_p_s_c_b_')
      if (!chosen?.length) return
      group.list.push(...chosen)
      hasChanged = true
    },
    remove(group: PileGroup, { PilingAcceptanceID }: ValuedPile) {
      values.photos = (values.photos as PileDeclarationPhoto[]).filter(
        (photo) => photo.PilingAcceptanceID !== PilingAcceptanceID,
      )
      group.list = group.list.filter((pile) => pile.PilingAcceptanceID !== PilingAcceptanceID)
      hasChanged = true
    },
    async edit(pile: ValuedPile) {
      if (isBusy()) return
      const { PilingAcceptanceID: ID, PilingNo, PilingTypeID, PileMachineNo, PicName } = pile
      NativeUtil.session(VALUES, pile.extendObj ?? {})
      const answer = await choose<FilledInPile>(
        'pilingApplyPileAdd',
        { session: VALUES, ID, PilingNo, PilingTypeID, PileMachineNo, PicName },
        '_p_a_e_p_c_b_',
      )
      if (!answer) return
      addPilePhotos(values.photos, answer.imgs)
      hasChanged ||= !isSameContent(pile.extendObj, answer.data)
      pile.extendObj = answer.data
    },
  }
}
