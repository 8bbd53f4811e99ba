import { ref } from 'vue'
import { shell } from '@shell'
import { pictureWithThumbnail } from '@/app/objectStorage'
import { refusalReasonOrText } from '@/components/form'
import { readHandedOverRecord } from '@/components/handOver'
import { useLoader } from '@/components/list'
import { closePageWithReason } from '@/components/turnBack'
import { useQuery } from '@/router/query'
import type { ParameterSettingExt } from '@/services/dictionaries'
import { type PilingAcceptanceImg, PilingAcceptanceImgList } from '@/services/pileFoundation'
import { readPileFillInFields, type FillInField } from '@/services/pilingApply'

export type PileAcceptancePhoto = PilingAcceptanceImg & { thumb: string; target: string }

async function photosOf(ID: string): Promise<PileAcceptancePhoto[]> {
  try {
    return (await PilingAcceptanceImgList(ID)).map((photo) => {
      const { path: target, thumb } = pictureWithThumbnail(photo.PicUrl)
      return { ...photo, target, thumb }
    })
  } catch {
    shell.toast('获取图片列表失败')
    return []
  }
}

/**
 * Loads the photos of the pile in the query, and the fields of its type. `fill` creates the fields from the type's
 * entries and the values that the previous page has passed on.
 */
export function useDeclaredPilePage<HandOver extends object>(
  fill: (entries: readonly ParameterSettingExt[], left: Partial<HandOver>) => FillInField[],
) {
  const { ID, session, PilingTypeID, PicName, PilingNo, PileMachineNo } = useQuery({
    ID: 'text',
    session: 'text',
    PilingTypeID: 'text',
    PilingNo: 'text',
    PicName: 'text',
    PileMachineNo: 'text',
  })
  const isKnown = ID && session
  if (!isKnown) closePageWithReason('参数错误')
  const left = (session && readHandedOverRecord<HandOver>(session)) || {}
  const photos = ref<PileAcceptancePhoto[]>([])
  const fields = useLoader({
    query: () => (isKnown ? PilingTypeID : null),
    waiting: '',
    failure: refusalReasonOrText('获取数据失败'),
    deeplyReactive: true,
    async load(type) {
      const showPhotos = async () => {
        photos.value = await photosOf(ID)
      }
      const [entries] = await Promise.all([readPileFillInFields(type), showPhotos()])
      return fill(entries, left)
    },
  })
  return {
    fields,
    photos,
    facts: [
      ['图号', PicName],
      ['桩基编号', PilingNo],
      ['桩机编号', PileMachineNo],
    ] as const,
  }
}
