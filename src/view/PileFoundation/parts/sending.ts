import { SUBMITTING } from '@/components/photoUpload'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { PilingAcceptanceCreate } from '@/services/pileFoundation'
import type { PileValues } from '@/services/pileFoundation/drafts'
import { type Photo, sendPhotos } from '@/sync/photos'
import { sendAlone } from '@/sync/queue'
import { formatDate } from '@/utils'

/** The photos that count, in the order in which they are numbered, each with its type where there are types. */
export const photosOf = ({
  imgTree,
  imgList,
}: Pick<PileValues, 'imgTree' | 'imgList'>): { photo: GridPhoto; type?: string }[] =>
  imgTree.length
    ? imgTree.flatMap(({ ParameterExtID: type, imgs }) => imgs.map((photo) => ({ photo, type })))
    : imgList.map((photo) => ({ photo }))

/** Photos first; those that have arrived before the line broke aren't sent again. */
export const sendPile = (values: PileValues, saveLocalTime: number, tell: (progress: string) => void) =>
  sendAlone({ saveLocalTime }, async () => {
    const { form, project, sessionData } = values
    const photos = photosOf(values)
    // By it a pile belongs to a period, however long its photos take.
    const ApplyTime = formatDate(new Date(), 'yyyy/MM/dd hh:mm:ss')
    const files = await sendPhotos(
      photos.map(({ photo }) => photo as Photo),
      (percent) => tell(`${SUBMITTING}${percent}%`),
    )
    const images = files.map(({ Address: PicUrl }, Number) => {
      const ParameterExtID = photos[Number]!.type
      return { PicUrl, Number, ...(ParameterExtID && { ParameterExtID }) }
    })
    const model = {
      ProjectID: project?.ProID,
      ProjectName: project?.ProName,
      HeadImgUrl: images[0]!.PicUrl,
      ApplyTime,
      ...sessionData,
      ...form,
    }
    await PilingAcceptanceCreate({ PilingAcceptanceModel: model, PilingAcceptanceImgList: images }, { saveLocalTime })
  })
