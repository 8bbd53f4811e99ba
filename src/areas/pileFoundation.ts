/*
 * Describes the drafts of pile acceptance and two cache keys. The texts of a card come from the
 * nested `form` of the row, which may be null, and its picture from one of two photo lists.
 */
import type { Area, DraftKind } from '@/services/areas'
import {
  draftListEventQuery,
  type DraftPhotoGroup,
  type DraftPhoto,
  joinFilledTexts,
  firstThumbnailInGroups,
  firstThumbnail,
} from '@/services/areas/drafts'

interface Pile {
  saveLocalTime: number
  session: string
  form?: { PilingNo?: string; PileMachineNo?: string; PilingTypeName?: string; PilingRadiusName?: string } | null
  imgTree?: DraftPhotoGroup[] | null
  imgList?: DraftPhoto[] | null
}

const pile: DraftKind<Pile> = {
  table: 't_local_pile_foundation',
  order: 7,
  title: '一桩一验',
  icon: 'icon-yizhuangyiyan',
  color: 'icon-yellow',
  // The length of `imgTree` decides: with at least one group, `imgList` is ignored even if the
  // groups have no thumbnail. Null, absent or empty groups lead to `imgList`.
  card: ({ form, imgTree, imgList, saveLocalTime }) => ({
    picture: imgTree?.length ? firstThumbnailInGroups(imgTree) : firstThumbnail(imgList),
    time: saveLocalTime,
    projectRecord: form,
    name: joinFilledTexts(' ', form?.PilingNo, form?.PileMachineNo),
    place: joinFilledTexts(' ', form?.PilingTypeName, form?.PilingRadiusName),
  }),
  form: ({ saveLocalTime, session }) => ({
    route: 'pileFoundationAcceptance',
    query: { saveLocalTime, session, ...draftListEventQuery },
  }),
}

export default {
  drafts: { getPileFoundationDraft: pile },
  cacheKeys: ['LAST_DRAWING', 'PILE_ADD_CACHE'],
} satisfies Area
