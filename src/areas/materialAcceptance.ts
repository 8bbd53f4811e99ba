import type { Area, DraftKind } from '@/services/areas'
import { answerBy, type DraftBranch, type DraftPhoto, thumbIn, thumbOf } from '@/services/areas/drafts'

interface Material {
  MaterialAcceptanceID: string
  type: string
  submitType: string
  content?: string
  pics?: DraftPhoto[] | null
  imgTree?: DraftBranch[] | null
}

const step: DraftKind<Material> = {
  table: 't_local_material',
  key: 'MaterialAcceptanceID',
  order: 5,
  title: '材料验收',
  icon: 'icon-cailiaoyanshou',
  color: 'icon-yellow',
  card: ({ content, pics, imgTree }) => ({ picture: thumbIn(imgTree) ?? thumbOf(pics), name: content }),
  form: ({ type, submitType, MaterialAcceptanceID: id }) => ({
    route: 'materialAcceptanceChildCommit',
    query: { type, submitType, id, ...answerBy },
  }),
}

export default {
  drafts: { getMaterialDraft: step },
  work: { t_local_material: { reported: 10 }, t_local_material_confirm: { reported: 11 } },
  cached: ['LATELY_SELECT_LIST'],
  pages: [{ route: 'materialAcceptanceDetail', key: 'id', messages: [10, 11, 36, 55], modules: [3] }],
} satisfies Area
