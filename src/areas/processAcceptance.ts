import type { Area, DraftKind } from '@/services/areas'
import { answerTo, type DraftPhoto, join, thumbOf } from '@/services/areas/drafts'

interface Acceptance {
  saveLocalTime: number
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
  card: ({ ProcessAcceptanceModel: model, ProcessAcceptancePointList: points, saveLocalTime }) => ({
    picture: thumbOf(points?.[0]?.ProcessAcceptancePointImgList),
    time: saveLocalTime,
    site: model,
    name: join(' ', model?.ProfessionName && `${model.ProfessionName}>`, model?.ProcessAcceptanceItemName),
    place: model?.PositionStr?.replaceAll('，', ','),
  }),
  form: ({ saveLocalTime }) => ({ route: 'acceptance', query: { ...answerTo, saveLocalTime } }),
}

export default {
  drafts: { getAcceptanceDraft: acceptance },
  work: { t_local_acceptance: { reported: 1 } },
  cached: ['AcceptanceAccountStr', 'AcceptanceStr', 'CcAccountStr'],
  pages: [
    { route: 'acceptance', key: 'ID', draftTable: 't_local_acceptance', messages: [5, 6, 23, 56, 997], modules: [2] },
  ],
} satisfies Area
