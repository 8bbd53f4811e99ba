import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { pictureAt } from '@/app/objectStorage'
import { awaited, useLoader } from '@/components/list'
import type { GridPhoto, PhotoGroup } from '@/native/photos/gridPhotos'
import { NativeUI } from '@/native/ui'
import { forOneTap, whileWaiting, whileWanted } from '@/native/waiting'
import { pileDiameters, pilePhotoTypes, type PileType, pileTypes } from '@/services/pileFoundation'
import type { ChosenPileType, PileValues } from '@/services/pileFoundation/drafts'
import { UserError } from '@/utils/userError'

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

/** What the user chooses for a pile from the lists of the server. */
export function usePileChoices(
  values: () => PileValues,
  /** Takes the photos that the new pile type doesn't ask for. */
  putAway: (photos: GridPhoto[]) => unknown,
) {
  const types = useLoader({
    async load() {
      const list = await pileTypes()
      if (!list.length) throw new UserError('无桩基类型信息')
      return list
    },
    failure: (error) => (error instanceof UserError ? error.message : '获取桩基类型失败'),
  })
  const once = forOneTap()

  /** A tap on the next field, while the photo types still come, counts for the new type. */
  let taking = Promise.resolve()

  async function take(type: PileType) {
    const PilingTypeID = String(type.id)
    // All at once: a phone that ends meanwhile would keep the photos of one type in a draft of the other.
    const groups = await whileWaiting(() => photoGroups(PilingTypeID))
    const { form, imgTree } = values()
    Object.assign(form, { PilingTypeID, PilingTypeName: type.type, PilingRadiusID: null, PilingRadiusName: null })
    Object.assign(values(), { pileTypeObj: withExample(type), ...(groups && { imgTree: groups }) })
    if (groups) putAway(imgTree.flatMap(({ imgs }) => imgs))
  }

  return {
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
