import { getCurrentScope, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { pictureAt } from '@/app/objectStorage'
import { isOffline } from '@/app/online'
import { awaited, useLoader } from '@/components/list'
import type { GridPhoto, PhotoGroup } from '@/native/photos/gridPhotos'
import { NativeUI } from '@/native/ui'
import { forOneTap, whileWaiting, whileWanted } from '@/native/waiting'
import { pileDiameters, pilePhotoTypes, type PileType, pileTypes } from '@/services/pileFoundation'
import type { ChosenPileType, PileValues } from '@/services/pileFoundation/drafts'
import { UserError } from '@/utils/userError'
import { photosOf } from './sending'

const withExample = (type: PileType): ChosenPileType => ({
  ...type,
  example: (type.imgList ?? []).map(({ url }) => pictureAt(url)),
})

/** Null, and a word about it, when they can't be had. */
async function orNull<Answer>(load: Promise<Answer>, failure: string): Promise<Answer | null> {
  try {
    return await load
  } catch (error) {
    shell.toast(failure)
    logFailure(error)
    return null
  }
}

/** A place for the photos of each type that this kind of pile asks for. */
export const photoGroups = async (PilingTypeID: string): Promise<PhotoGroup[] | null> =>
  (await orNull(pilePhotoTypes(PilingTypeID), '获取照片类型失败'))?.map((type) => ({ ...type, imgs: [] })) ?? null

/**
 * The photos among the groups of another pile type. Those that it doesn't ask for wait in the list, out of sight where
 * there are groups: nobody can take them anew, and their type may be chosen again.
 */
function regroup(groups: readonly PhotoGroup[], { imgTree, imgList }: Pick<PileValues, 'imgTree' | 'imgList'>) {
  const taken: (GridPhoto & { ParameterExtID?: string })[] = [
    ...imgList,
    ...imgTree.flatMap(({ ParameterExtID, imgs }) => imgs.map((photo) => ({ ...photo, ParameterExtID }))),
  ]
  const wanted = new Set<string | undefined>(groups.map(({ ParameterExtID }) => ParameterExtID))
  return {
    imgTree: groups.map((group) => ({
      ...group,
      imgs: taken.filter(({ ParameterExtID }) => ParameterExtID === group.ParameterExtID),
    })),
    imgList: taken.filter(({ ParameterExtID }) => !wanted.has(ParameterExtID)),
  }
}

/** What the user chooses for a pile from the lists of the server. */
export function usePileChoices(values: () => PileValues) {
  const types = useLoader({
    async load() {
      const list = await pileTypes()
      if (!list.length) throw new UserError('无桩基类型信息')
      return list
    },
    failure: (error) => (error instanceof UserError ? error.message : '获取桩基类型失败'),
  })
  const once = forOneTap()

  /** The photo types of the chosen pile type haven't come. */
  let lacksGroups = false

  const hasPhotos = () => photosOf(values()).length > 0

  const scope = getCurrentScope()
  let stopAwaiting = () => {}

  /** The camera may have been open when the types came: its photo has none, and would lie out of sight. */
  function awaitPhoto() {
    const show = () => {
      if (hasPhotos()) return
      lacksGroups = true
      values().imgTree = []
    }
    stopAwaiting =
      scope?.run(() => watch(() => values().imgList.length, show, { flush: 'sync', once: true })) ?? stopAwaiting
  }

  /** Until they come, photos are taken without a type. Those stay where the user has put them. */
  async function completeGroups() {
    const { PilingTypeID } = values().form
    const isDue = () => lacksGroups && values().form.PilingTypeID === PilingTypeID && !hasPhotos()
    if (!PilingTypeID || !isDue()) return
    const groups = await photoGroups(PilingTypeID)
    if (!groups || !isDue()) return
    lacksGroups = false
    values().imgTree = groups
    awaitPhoto()
  }
  const onConnection = () => {
    if (!isOffline()) void completeGroups()
  }
  useEvent(EventUtil.ENUMS.NET_CHANGE, onConnection)

  /** A tap on the next field, while the photo types still come, counts for the new type. */
  let taking = Promise.resolve()

  async function take(type: PileType) {
    const PilingTypeID = String(type.id)
    // All at once: a phone that ends meanwhile would keep the photos of one type in a draft of the other.
    const groups = await whileWaiting(() => photoGroups(PilingTypeID))
    stopAwaiting()
    Object.assign(values().form, {
      PilingTypeID,
      PilingTypeName: type.type,
      PilingRadiusID: null,
      PilingRadiusName: null,
    })
    lacksGroups = !groups
    Object.assign(values(), { pileTypeObj: withExample(type), ...regroup(groups ?? [], values()) })
  }

  return {
    completeGroups,
    noteMissingGroups() {
      lacksGroups = true
    },

    async chooseType() {
      await taking
      const type = await once(async () => {
        const list = await whileWanted(() => awaited(types))
        return list && (await NativeUI.showList(list, 'type'))
      })
      if (type && String(type.id) !== values().form.PilingTypeID) await (taking = take(type))
    },

    async chooseDiameter() {
      await taking
      const { form } = values()
      if (!form.PilingTypeID) return shell.toast('请先选择桩基类型')
      const diameters = await once(() =>
        whileWanted(() => orNull(pileDiameters(form.PilingTypeID!), '获取桩基类型失败')),
      )
      if (!diameters) return
      if (!diameters.length) return shell.toast('无桩径信息')
      const chosen = await NativeUI.showList(diameters, 'ParameterExtName')
      if (chosen)
        Object.assign(form, { PilingRadiusID: chosen.ParameterExtID, PilingRadiusName: chosen.ParameterExtName })
    },
  }
}
