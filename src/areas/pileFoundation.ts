import type { Area, DraftKind } from '@/services/areas'
import { answerBy, type DraftBranch, type DraftPhoto, join, thumbIn, thumbOf } from '@/services/areas/drafts'

interface Pile {
  saveLocalTime: number
  session: string
  form?: { PilingNo?: string; PileMachineNo?: string; PilingTypeName?: string; PilingRadiusName?: string } | null
  imgTree?: DraftBranch[] | null
  imgList?: DraftPhoto[] | null
}

const pile: DraftKind<Pile> = {
  table: 't_local_pile_foundation',
  order: 7,
  title: '一桩一验',
  icon: 'icon-yizhuangyiyan',
  color: 'icon-yellow',
  card: ({ form, imgTree, imgList, saveLocalTime }) => ({
    picture: imgTree?.length ? thumbIn(imgTree) : thumbOf(imgList),
    time: saveLocalTime,
    site: form,
    name: join(' ', form?.PilingNo, form?.PileMachineNo),
    place: join(' ', form?.PilingTypeName, form?.PilingRadiusName),
  }),
  form: ({ saveLocalTime, session }) => ({
    route: 'pileFoundationAcceptance',
    query: { saveLocalTime, session, ...answerBy },
  }),
}

export default {
  drafts: { getPileFoundationDraft: pile },
  cached: ['LAST_DRAWING', 'PILE_ADD_CACHE'],
} satisfies Area
