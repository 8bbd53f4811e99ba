import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { pictureAt } from '@/app/objectStorage'
import { useEvent } from '@/app/useEvent'
import { awaited, useLoader } from '@/components/list'
import { forOneTap, whileWaiting } from '@/components/waiting'
import type { GridPhoto, PhotoGroup } from '@/native/photos/gridPhotos'
import { NativeUI } from '@/native/ui'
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

  /** Photos that were taken for the pile type before. */
  let former: readonly GridPhoto[] = []

  const photos = () => photosOf(values()).map(({ photo }) => photo)
  /** What was taken since the type was chosen stays where the user has put it. */
  const isUntouched = () => photos().every((photo) => former.includes(photo))

  async function loadGroups(mayReplace = () => true) {
    const { PilingTypeID } = values().form
    if (!PilingTypeID) return
    const groups = await photoGroups(PilingTypeID)
    if (values().form.PilingTypeID !== PilingTypeID) return
    lacksGroups = !groups || !mayReplace()
    if (!lacksGroups) values().imgTree = groups!
  }

  async function completeGroups() {
    if (lacksGroups && isUntouched()) await loadGroups(isUntouched)
  }
  const onConnection = () => { if (EventUtil.NETWORK.NOW !== EventUtil.NETWORK.OFFLINE) void completeGroups() }
  useEvent(EventUtil.ENUMS.NET_CHANGE, onConnection)

  return {
    completeGroups,
    noteMissingGroups() { lacksGroups = true },

    async chooseType() {
      const list = await once(() => whileWaiting(() => awaited(types)))
      const type = list && await NativeUI.showList(list, 'type')
      const { form } = values()
      if (!type || String(type.id) === form.PilingTypeID) return
      Object.assign(form, {
        PilingTypeID: String(type.id), PilingTypeName: type.type, PilingRadiusID: null, PilingRadiusName: null,
      })
      values().pileTypeObj = withExample(type)
      former = photos()
      // A photo that is taken before the types have come would go with the former ones.
      await whileWaiting(() => loadGroups())
    },

    async chooseDiameter() {
      const { form } = values()
      if (!form.PilingTypeID) return shell.toast('请先选择桩基类型')
      const diameters = await once(() =>
        whileWaiting(() => orNull(pileDiameters(form.PilingTypeID!), '获取桩基类型失败')))
      if (!diameters) return
      if (!diameters.length) return shell.toast('无桩径信息')
      const chosen = await NativeUI.showList(diameters, 'ParameterExtName')
      if (chosen) Object.assign(form, { PilingRadiusID: chosen.ParameterExtID, PilingRadiusName: chosen.ParameterExtName })
    },
  }
}
