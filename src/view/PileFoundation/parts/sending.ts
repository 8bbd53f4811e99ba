import { SUBMITTING_TEXT } from '@/components/photoUpload'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { PilingAcceptanceCreate } from '@/services/pileFoundation'
import type { PileFormValues } from '@/services/pileFoundation/drafts'
import { type PhotoToSend, sendPhotos } from '@/sync/photos'
import { sendRecordExclusively } from '@/sync/queue'
import { formatDate } from '@/utils'

/** The photos to send, in their order. If the pile type has photo types, only the photos in their groups are sent. */
export const pilePhotosToSend = ({
  imgTree,
  imgList,
}: Pick<PileFormValues, 'imgTree' | 'imgList'>): { photo: GridPhoto; type?: string }[] =>
  imgTree.length
    ? imgTree.flatMap(({ ParameterExtID: type, imgs }) => imgs.map((photo) => ({ photo, type })))
    : imgList.map((photo) => ({ photo }))

/** Uploads the photos, then sends the pile. A second attempt doesn't upload the same photos again. */
export const sendPile = (values: PileFormValues, saveLocalTime: number, tell: (progress: string) => void) =>
  sendRecordExclusively({ saveLocalTime }, async () => {
    const { form, project, sessionData } = values
    const photos = pilePhotosToSend(values)
    // Notes the time before the photos upload, which may take long: declarations collect piles by this time.
    const ApplyTime = formatDate(new Date(), 'yyyy/MM/dd hh:mm:ss')
    const files = await sendPhotos(
      photos.map(({ photo }) => photo as PhotoToSend),
      (percent) => tell(`${SUBMITTING_TEXT}${percent}%`),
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
