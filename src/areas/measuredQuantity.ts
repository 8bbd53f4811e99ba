/*
 * Describes the drafts of measurements and their unsent table. The card takes its texts from the
 * nested `MeasureModel`, and the form finds the row by `saveLocalTime`. Before that,
 * `whyCannotOpen` can give a reason to leave the row closed.
 */
import type { Area, DraftKind } from '@/services/areas'
import { draftListPathQuery, type DraftPhoto, joinFilledTexts, firstThumbnail } from '@/services/areas/drafts'
import { nameWithSuffix } from '@/services/checkProblems/places'
import type { ProblemPlace } from '@/services/checkProblems/records'

interface Measure {
  saveLocalTime: number
  /**
   * Undefined or 0 lets the draft open; another number makes `whyCannotOpen` return its message.
   */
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
  // The place runs from building to room, with '-' as the separator. `saveLocalTime` serves as the
  // card's time.
  card: ({ MeasureModel: model, ImgFileList, saveLocalTime }) => ({
    picture: firstThumbnail(ImgFileList),
    name: model?.MeasureItemName,
    time: saveLocalTime,
    projectRecord: model,
    place: joinFilledTexts(
      '-',
      model?.BuildingName,
      model?.BuildingUnitName,
      nameWithSuffix(model?.FloorName, '层'),
      model?.RoomName,
    ),
  }),
  form: ({ saveLocalTime }) => ({ route: 'realQuantity', query: { ...draftListPathQuery, saveLocalTime } }),
  // A measurement that waits for its upload can't be opened: the form would lose its points.
  whyCannotOpen: ({ missionStatus }) => Boolean(missionStatus) && '已存在待上传数据,请先处理',
}

export default {
  drafts: { getRealQuantityDraft: measure },
  unsentTables: { t_local_quantity: { bugReportOrder: 4 } },
} satisfies Area
