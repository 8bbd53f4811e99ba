/*
 * Describes the drafts of material acceptance, two unsent tables and the detail page. A draft is
 * identified by `MaterialAcceptanceID`, which the form receives as `id`.
 */
import type { Area, DraftKind } from '@/services/areas'
import {
  draftListEventQuery,
  type DraftPhotoGroup,
  type DraftPhoto,
  firstThumbnailInGroups,
  firstThumbnail,
} from '@/services/areas/drafts'

interface Material {
  MaterialAcceptanceID: string
  type: string
  submitType: string
  content?: string
  pics?: DraftPhoto[] | null
  imgTree?: DraftPhotoGroup[] | null
}

const step: DraftKind<Material> = {
  table: 't_local_material',
  key: 'MaterialAcceptanceID',
  order: 5,
  title: '材料验收',
  icon: 'icon-cailiaoyanshou',
  color: 'icon-yellow',
  // Grouped photos come first. The flat list `pics` is used when the groups give null or
  // undefined.
  card: ({ content, pics, imgTree }) => ({
    picture: firstThumbnailInGroups(imgTree) ?? firstThumbnail(pics),
    name: content,
  }),
  // The event query is spread last, so a field in it would replace `type`, `submitType` or `id` of
  // the same name.
  form: ({ type, submitType, MaterialAcceptanceID: id }) => ({
    route: 'materialAcceptanceChildCommit',
    query: { type, submitType, id, ...draftListEventQuery },
  }),
}

export default {
  drafts: { getMaterialDraft: step },
  unsentTables: { t_local_material: { bugReportOrder: 10 }, t_local_material_confirm: { bugReportOrder: 11 } },
  cacheKeys: ['LATELY_SELECT_LIST'],
  pages: [{ route: 'materialAcceptanceDetail', key: 'id', messages: [10, 11, 36, 55], modules: [3] }],
} satisfies Area
