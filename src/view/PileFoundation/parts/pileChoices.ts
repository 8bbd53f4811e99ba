import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { pictureWithThumbnail } from '@/app/objectStorage'
import { delaySubmitUntil } from '@/components/form/arriving'
import { waitForLoaderData, useLoader } from '@/components/list'
import type { GridPhoto, RequestedPhotoGroup } from '@/native/photos/gridPhotos'
import { askToConfirmLoss } from '@/native/confirming'
import { NativeUI } from '@/native/ui'
import { createTapGuard, runWithWaitingLayer, runUntilDismissed } from '@/native/waiting'
import { readPileDiameters, readPilePhotoTypes, type PileType, readPileTypes } from '@/services/pileFoundation'
import type { ChosenPileType, PileFormValues } from '@/services/pileFoundation/drafts'
import { UserError } from '@/utils/userError'
import { pilePhotosToSend } from './sending'

const withExample = (type: PileType): ChosenPileType => ({
  ...type,
  example: (type.imgList ?? []).map(({ url }) => pictureWithThumbnail(url)),
})

/** Waits for the data. If loading fails, shows `failure` and returns null. */
async function orNull<Answer>(load: Promise<Answer>, failure: string): Promise<Answer | null> {
  try {
    return await load
  } catch (error) {
    shell.toast(failure)
    logFailure(error)
    return null
  }
}

/** Loads the photo types of a pile type, each as an empty group for its photos. Returns null after a failure. */
export const loadPilePhotoGroups = async (PilingTypeID: string): Promise<RequestedPhotoGroup[] | null> =>
  (await orNull(readPilePhotoTypes(PilingTypeID), '获取照片类型失败'))?.map((type) => ({ ...type, imgs: [] })) ?? null

/** Lets the user choose the type and the diameter of a pile from the server's lists. */
export function usePileChoosers(
  values: () => PileFormValues,
  /** Receives the photos that leave the form when another pile type is chosen. */
  putAway: (photos: GridPhoto[]) => unknown,
) {
  const types = useLoader({
    async load() {
      const list = await readPileTypes()
      if (!list.length) throw new UserError('无桩基类型信息')
      return list
    },
    failure: (error) => (error instanceof UserError ? error.message : '获取桩基类型失败'),
  })
  const once = createTapGuard()

  /** Resolves once the chosen pile type is in the form. Other choices wait for it, so that they use the new type. */
  let taking: Promise<unknown> = Promise.resolve()

  /** Asks the user if photos would disappear. They only stay if neither pile type has photo types. */
  const mayReplacePhotos = async (groups: RequestedPhotoGroup[]) =>
    !pilePhotosToSend(values()).length ||
    !(values().imgTree.length || groups.length) ||
    (await askToConfirmLoss('操作确认', '更换桩基类型后，已添加的照片将被移除，是否继续？'))

  async function take(type: PileType) {
    const PilingTypeID = String(type.id)
    // Loads the photo groups before changing the type: if the app is killed in between, a draft would mix two types.
    const groups = await runWithWaitingLayer(() => loadPilePhotoGroups(PilingTypeID))
    // Otherwise the pile could be accepted without the photos that its type requires.
    if (!groups) return false
    if (!(await mayReplacePhotos(groups))) return true
    const { form, imgTree } = values()
    Object.assign(form, { PilingTypeID, PilingTypeName: type.type, PilingRadiusID: null, PilingRadiusName: null })
    Object.assign(values(), { pileTypeObj: withExample(type), imgTree: groups })
    putAway(imgTree.flatMap(({ imgs }) => imgs))
    return true
  }

  return {
    async chooseType() {
      await taking
      const type = await once(async () => {
        const list = await runUntilDismissed(() => waitForLoaderData(types))
        return list && (await NativeUI.showList(list, 'type'))
      })
      if (type && String(type.id) !== values().form.PilingTypeID) await (taking = delaySubmitUntil(take(type)))
    },

    async chooseDiameter() {
      await taking
      const { form } = values()
      if (!form.PilingTypeID) return shell.toast('请先选择桩基类型')
      const diameters = await once(() =>
        runUntilDismissed(() => orNull(readPileDiameters(form.PilingTypeID!), '获取桩基类型失败')),
      )
      if (!diameters) return
      if (!diameters.length) return shell.toast('无桩径信息')
      const chosen = await NativeUI.showList(diameters, 'ParameterExtName')
      if (chosen)
        Object.assign(form, { PilingRadiusID: chosen.ParameterExtID, PilingRadiusName: chosen.ParameterExtName })
    },
  }
}
