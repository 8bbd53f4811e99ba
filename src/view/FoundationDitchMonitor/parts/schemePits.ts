import { ApplicationEx } from '@/app/objectStorage'
import { EngineeringFoundationPitGetPageList } from '@/services/foundationPits'
import { dayText } from '@/utils'

const NEWEST = 8

/** Loads the newest observations of a monitoring scheme, with the addresses of their photos. */
export async function loadNewestPitObservations(FoundationPitSchemeID: string) {
  const { Items } = await EngineeringFoundationPitGetPageList(
    { FoundationPitSchemeID, OrderBy: 'CreateTime DESC', IsDeleted: 0 },
    { PageNumber: 1, PageSize: NEWEST },
  )
  return Items.map((pit) => ({
    ...pit,
    day: dayText(pit.ObservationTime) || '-- --',
    photos: pit.ImgUrl ? pit.ImgUrl.split(',').map((address) => ApplicationEx.fillSourceHost(address)) : [],
  }))
}

type ShownPits = Awaited<ReturnType<typeof loadNewestPitObservations>>

/** A tile for each observation with photos. `index` is that of its first photo among the photos of all observations. */
export function pitPhotoTiles(pits: ShownPits) {
  let index = 0
  return pits
    .filter(({ photos }) => photos.length)
    .map(({ day, photos }) => {
      const tile = { thumb: ApplicationEx.getPublicThumbnail(photos[0]!), path: photos[0]!, label: day, index }
      index += photos.length
      return tile
    })
}
