import type { Area, DraftKind } from '@/services/areas'
import { answerTo, type DraftPhoto, join, thumbOf } from '@/services/areas/drafts'
import { withUnit } from '@/services/checkProblems/places'
import type { ProblemPlace } from '@/services/checkProblems/records'

interface Measure {
  saveLocalTime: number
  missionStatus?: number
  MeasureModel?: (ProblemPlace & { MeasureItemName?: string }) | null
  ImgFileList?: DraftPhoto[] | null
}

const measure: DraftKind<Measure> = {
  table: 't_local_quantity',
  order: 6,
  title: '实测实量',
  icon: 'icon-shiceshiliang',
  color: 'icon-yellow',
  card: ({ MeasureModel: model, ImgFileList, saveLocalTime }) => ({
    picture: thumbOf(ImgFileList),
    name: model?.MeasureItemName,
    time: saveLocalTime,
    site: model,
    place: join('-', model?.BuildingName, model?.BuildingUnitName, withUnit(model?.FloorName, '层'), model?.RoomName),
  }),
  form: ({ saveLocalTime }) => ({ route: 'realQuantity', query: { ...answerTo, saveLocalTime } }),
  // A measurement that waits for its upload can't be opened: the form would lose its points.
  closed: ({ missionStatus }) => Boolean(missionStatus) && '已存在待上传数据,请先处理',
}

export default {
  drafts: { getRealQuantityDraft: measure },
  work: { t_local_quantity: { reported: 4 } },
} satisfies Area
