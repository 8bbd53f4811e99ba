import { ApplicationEx, pictureAt, thumbnailOf } from '@/app/objectStorage'
import { action, type Page, paged } from '@/app/request/actions'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { Parameter } from '@/services/baseData'
import { GetParameterSettingsExt, type ParameterSettingExt } from '@/services/dictionaries'
import { sendAlone } from '@/sync/queue'
import noHead from '@/style/noHead.svg'
import { dayText, Utils } from '@/utils'
import {
  type CheckResult,
  type Detection,
  type DetectionRecord,
  SETTINGS,
  type Worker,
  type WorkerCounts,
  type WorkerFilter,
  type WorkerRecord,
  type WorkerRegistration,
  type WorkerWish,
} from './records'

/** Replaces the middle of an identity card number, whatever its length. */
const COVER = '*'.repeat(11)

export const maskedCard = (IDCard?: string | null) => (IDCard ? `${IDCard.slice(0, 3)}${COVER}${IDCard.slice(-4)}` : '')

/** Portrait of a worker: a thumbnail or a placeholder, and the full picture, which is empty if there is none. */
const headOf = (address?: string | null) => ({
  HeadImgThumb: thumbnailOf(address) || noHead,
  HeadImgPath: address ? ApplicationEx.fillSourceHost(address) : '',
})

const shown = (worker: Worker) => {
  const head = headOf(worker.HeadImg)
  return { ...worker, ...head, HeadImg: head.HeadImgPath || noHead, IDCardText: maskedCard(worker.IDCard) }
}
export type ShownWorker = ReturnType<typeof shown>

const findWorkers = paged<WorkerWish, Worker>('AntiepidemicPersonnelRecordGetSimplePageList')

export async function AntiepidemicPersonnelRecordGetSimplePageList(wish: Omit<WorkerWish, 'OrderBy'>, page: Page) {
  const found = await findWorkers({ ...wish, OrderBy: 'IsAbnormal desc, IsFollow desc, Name asc' }, page)
  return { ...found, Items: found.Items.map(shown) }
}

export const AntiepidemicPersonnelRecordGetTypeNumber = action<
  { ProjectID: string } & WorkerFilter,
  WorkerCounts | null
>('AntiepidemicPersonnelRecordGetTypeNumber')

/** A photo in the registration form. `onLine` marks photos that the server has already. */
export interface WorkerPhoto extends GridPhoto {
  onLine?: true
}

const photosAt = (addresses?: string | null): WorkerPhoto[] =>
  (addresses ?? '')
    .split(',')
    .filter(Boolean)
    .map((target) => ({ target, onLine: true, ...pictureAt(target) }))

const workerOf = action<string, WorkerRecord>('AntiepidemicPersonnelRecordGetDetaile')

export async function AntiepidemicPersonnelRecordGetDetaile(PRID: string) {
  const record = await workerOf(PRID)
  const { PersonnelRecordModel: person, RecentTravelModel: travel } = record
  return {
    ...record,
    RecentTravelModel: { ...travel, TravelDate: dayText(travel?.TravelDate) || null },
    ...headOf(person.HeadImg),
    IDCardText: maskedCard(person.IDCard),
    WorkTypeText: [person.WorkTypeParentName, person.WorkTypeName].filter(Boolean).join('/'),
    head: photosAt(person.HeadImg),
    locusMap: photosAt(person.LocusMapImg),
    reports: photosAt(person.Imgs),
  }
}

/** Each attempt must pass the same `saveLocalTime`: otherwise a worker could be registered twice. */
export const saveWorker = (registration: WorkerRegistration, saveLocalTime: string) =>
  sendAlone({ saveLocalTime }, (post) =>
    post(registration.PRID ? 'AntiepidemicPersonnelRecordUpdate' : 'AntiepidemicPersonnelRecordCreate', registration),
  )

/** Returns the worker's state after the health check; nothing if the server doesn't send it. */
export const AntiepidemicDetectionInformationCreate = (check: Detection & { PRID: string }, saveLocalTime: string) =>
  sendAlone(
    { saveLocalTime },
    async (post) =>
      (await post('AntiepidemicDetectionInformationCreate', check)).Callback as CheckResult | null | undefined,
  )

export const AntiepidemicDetectionInformationUpdate = action<DetectionRecord>('AntiepidemicDetectionInformationUpdate')

export const AntiepidemicDetectionInformationGetPage = paged<{ PRID: string; OrderBy: string }, DetectionRecord>(
  'AntiepidemicDetectionInformationGetPage',
)

const settings = action<{ ParameterID: string } | { ParameterIDList: string[] }, Parameter[] | null>('GetParameter')

/** Returns 0 if there is no limit. */
export async function dailyLimit(): Promise<number> {
  const [row] = (await settings({ ParameterID: SETTINGS.DAILY_LIMIT })) ?? []
  return Number.parseInt(row?.Value ?? '', 10) || 0
}

/** For each kind of photo: 1 hides its field in the registration form, 2 makes the photo required, 3 optional. */
export interface PhotoNeeds {
  locusMap: number
  report: number
}
export const HIDDEN: PhotoNeeds = { locusMap: 1, report: 1 }
export const REQUIRED = 2

export async function photoNeeds(): Promise<PhotoNeeds> {
  const rows = (await settings({ ParameterIDList: [SETTINGS.HEALTH_REPORT, SETTINGS.LOCUS_MAP] })) ?? []
  const valueOf = (id: string) =>
    Number.parseInt(rows.find(({ ParameterID }) => ParameterID === id)?.Value ?? '', 10) || 1
  return { locusMap: valueOf(SETTINGS.LOCUS_MAP), report: valueOf(SETTINGS.HEALTH_REPORT) }
}

export const workTypes = () => GetParameterSettingsExt({ ParameterID: SETTINGS.WORK_TYPES, OrderBy: 'Number asc' })

export const workTypeTree = (types: readonly ParameterSettingExt[]) =>
  Utils.transformTreeData(types, 'ParameterExtName', 'desc', 'ParameterExtValue', 'ParameterValueID')
