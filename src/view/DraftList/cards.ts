import { EventUtil } from '@/app/events'
import { placeText, type ProblemPlace, withUnit } from '@/services/checkProblems'
import type { Draft, DraftName, DraftRow } from '@/services/drafts'
import { formatDate } from '@/utils'
import type { QueryValue } from '@/utils/addresses'

interface Photo {
  thumb?: string
}

/** A part of a record with photos of its own. */
interface Branch {
  imgs?: Photo[] | null
}

interface Problem extends ProblemPlace {
  ProblemType?: number
  ProblemDescription?: string
  pics?: Photo[] | null
  CreateTime?: number | string
}

interface Acceptance {
  saveLocalTime: number
  ProcessAcceptanceModel?: { ProfessionName?: string; ProcessAcceptanceItemName?: string; PositionStr?: string } | null
  ProcessAcceptancePointList?: { ProcessAcceptancePointImgList?: Photo[] | null }[] | null
}

interface Progress {
  Remark?: string
  Point?: string
  pics?: Photo[] | null
  CreateTime?: number | string
}

interface DesignProblem {
  CheckProblemModel?: {
    ImgUrl?: string; ProblemDescription?: string; Position?: string; CreateTime?: number | string
  } | null
}

interface Material {
  MaterialAcceptanceID: string
  type: string
  submitType: string
  content?: string
  pics?: Photo[] | null
  imgTree?: Branch[] | null
}

interface Measure {
  saveLocalTime: number
  MeasureModel?: ProblemPlace & { MeasureItemName?: string } | null
  ImgFileList?: Photo[] | null
}

interface Pile {
  saveLocalTime: number
  session: string
  form?: { PilingNo?: string; PileMachineNo?: string; PilingTypeName?: string; PilingRadiusName?: string } | null
  imgTree?: Branch[] | null
  imgList?: Photo[] | null
}

interface Card {
  picture?: string
  name?: string
  place?: string
  time?: number | string
}

interface Form {
  route: string
  query: Record<string, QueryValue>
}

interface Group<Row> {
  title: string
  icon: string
  color: 'icon-blue' | 'icon-green' | 'icon-yellow'
  card(row: Row): Card
  form(row: Row): Form
}

const OWN = 'draftList'
/** Some forms answer by a page's route, the others by an event in it. */
const answerTo = { path: OWN }
const answerBy = { call: EventUtil.ENUMS.REFRESH_LIST, parent: OWN }

const join = (separator: string, ...parts: (string | false | null | undefined)[]) =>
  parts.filter(Boolean).join(separator)
const thumbOf = (photos?: Photo[] | null) => photos?.[0]?.thumb
const thumbIn = (branches?: Branch[] | null) => thumbOf(branches?.find(({ imgs }) => imgs?.length)?.imgs)

const problem: Group<Problem & { saveLocalTime: number }> = {
  title: '检查问题', icon: 'icon-richangjiancha', color: 'icon-blue',
  card: (row) => ({
    picture: thumbOf(row.pics), name: row.ProblemDescription, time: row.CreateTime, place: placeText(row),
  }),
  form: ({ ProblemType, saveLocalTime }) => ({
    route: ProblemType === 2 ? 'inspectionProblemAdd' : 'checkProblemAdd', query: { saveLocalTime, ...answerBy },
  }),
}

const acceptance: Group<Acceptance> = {
  title: '工序验收', icon: 'icon-gongxuyanshou', color: 'icon-blue',
  card: ({ ProcessAcceptanceModel: model, ProcessAcceptancePointList: points, saveLocalTime }) => ({
    picture: thumbOf(points?.[0]?.ProcessAcceptancePointImgList), time: saveLocalTime,
    name: join(' ', model?.ProfessionName && `${model.ProfessionName}>`, model?.ProcessAcceptanceItemName),
    place: model?.PositionStr?.replaceAll('，', ','),
  }),
  form: ({ saveLocalTime }) => ({ route: 'acceptance', query: { ...answerTo, saveLocalTime } }),
}

const progress: Group<Progress & { saveLocalTime: number }> = {
  title: '形象进度', icon: 'icon-xingxiangjindu', color: 'icon-blue',
  card: ({ pics, Remark, Point, CreateTime }) =>
    ({ picture: thumbOf(pics), name: Remark, place: Point, time: CreateTime }),
  form: ({ saveLocalTime }) => ({ route: 'imageProgressReport', query: { ...answerTo, saveLocalTime } }),
}

const designProblem: Group<DesignProblem & { saveLocalTime: number }> = {
  title: '设计巡检问题', icon: 'icon-shejixunjian', color: 'icon-yellow',
  card: ({ CheckProblemModel: model }) => ({
    picture: model?.ImgUrl, name: model?.ProblemDescription, place: model?.Position, time: model?.CreateTime,
  }),
  form: ({ saveLocalTime }) => ({ route: 'dsProblemAdd', query: { ...answerTo, saveLocalTime } }),
}

const material: Group<Material> = {
  title: '材料验收', icon: 'icon-cailiaoyanshou', color: 'icon-yellow',
  card: ({ content, pics, imgTree }) => ({ picture: thumbIn(imgTree) ?? thumbOf(pics), name: content }),
  form: ({ type, submitType, MaterialAcceptanceID: id }) =>
    ({ route: 'materialAcceptanceChildCommit', query: { type, submitType, id, ...answerBy } }),
}

const measure: Group<Measure> = {
  title: '实测实量', icon: 'icon-shiceshiliang', color: 'icon-yellow',
  card: ({ MeasureModel: model, ImgFileList, saveLocalTime }) => ({
    picture: thumbOf(ImgFileList), name: model?.MeasureItemName, time: saveLocalTime,
    place: join('-', model?.BuildingName, model?.BuildingUnitName, withUnit(model?.FloorName, '层'), model?.RoomName),
  }),
  form: ({ saveLocalTime }) => ({ route: 'realQuantity', query: { ...answerTo, saveLocalTime } }),
}

const pile: Group<Pile> = {
  title: '一桩一验', icon: 'icon-yizhuangyiyan', color: 'icon-yellow',
  card: ({ form, imgTree, imgList, saveLocalTime }) => ({
    picture: imgTree?.length ? thumbIn(imgTree) : thumbOf(imgList), time: saveLocalTime,
    name: join(' ', form?.PilingNo, form?.PileMachineNo),
    place: join(' ', form?.PilingTypeName, form?.PilingRadiusName),
  }),
  form: ({ saveLocalTime, session }) =>
    ({ route: 'pileFoundationAcceptance', query: { saveLocalTime, session, ...answerBy } }),
}

const groups: Record<DraftName, Group<never>> = {
  getProblemDraft: problem,
  getAcceptanceDraft: acceptance,
  getProgressDraft: progress,
  getDsProblemDraft: designProblem,
  getMaterialDraft: material,
  getRealQuantityDraft: measure,
  getPileFoundationDraft: pile,
}

const groupOf = ({ kind }: Draft) => groups[kind] as unknown as Group<DraftRow>

/** Some rows were made without a time. */
function timeText(time?: number | string): string {
  const date = new Date(time ?? Number.NaN)
  return Number.isNaN(date.getTime()) ? '' : formatDate(date, 'yyyy-MM-dd hh:mm:ss')
}

/** What the user reads of a draft. */
export function cardOf(draft: Draft) {
  const { title, icon, color, card } = groupOf(draft)
  const { picture = '', name = '', place = '', time } = card(draft.row)
  return { title, icon, color, picture, name, place, time: timeText(time) }
}

/** Where the user goes on with it. */
export const formOf = (draft: Draft) => groupOf(draft).form(draft.row)
