/*
 * Describes the drafts of process acceptance, their unsent table, cache keys and page. One table
 * holds both drafts and decisions, which `isDraft` tells apart by `IsPass`. Both kinds of link use
 * the route `acceptance`: a draft passes `saveLocalTime`, a page link has the key `ID`.
 */
import type { Area, DraftKind } from '@/services/areas'
import { draftListPathQuery, type DraftPhoto, joinFilledTexts, firstThumbnail } from '@/services/areas/drafts'

interface Acceptance {
  saveLocalTime: number
  /**
   * False is a decision too, so a draft is recognised by a missing value, not by a falsy one.
   */
  IsPass?: boolean | null
  ProcessAcceptanceModel?: { ProfessionName?: string; ProcessAcceptanceItemName?: string; PositionStr?: string } | null
  ProcessAcceptancePointList?: { ProcessAcceptancePointImgList?: DraftPhoto[] | null }[] | null
}

const acceptance: DraftKind<Acceptance> = {
  table: 't_local_acceptance',
  order: 2,
  title: '工序验收',
  icon: 'icon-gongxuyanshou',
  color: 'icon-blue',
  // Rows with a value in `IsPass` are decisions that wait for the network.
  isDraft: ({ IsPass }) => IsPass === null || IsPass === undefined,
  // Only photos of the first point are considered. The `&&` keeps a lone '>' out of the name when
  // there is no profession.
  card: ({ ProcessAcceptanceModel: model, ProcessAcceptancePointList: points, saveLocalTime }) => ({
    picture: firstThumbnail(points?.[0]?.ProcessAcceptancePointImgList),
    time: saveLocalTime,
    projectRecord: model,
    name: joinFilledTexts(' ', model?.ProfessionName && `${model.ProfessionName}>`, model?.ProcessAcceptanceItemName),
    place: model?.PositionStr?.replaceAll('，', ','),
  }),
  form: ({ saveLocalTime }) => ({ route: 'acceptance', query: { ...draftListPathQuery, saveLocalTime } }),
}

export default {
  drafts: { getAcceptanceDraft: acceptance },
  unsentTables: { t_local_acceptance: { bugReportOrder: 1 } },
  cacheKeys: ['AcceptanceAccountStr', 'AcceptanceStr', 'CcAccountStr'],
  pages: [
    { route: 'acceptance', key: 'ID', draftTable: 't_local_acceptance', messages: [5, 6, 23, 56, 997], modules: [2] },
  ],
} satisfies Area
