import { ApplicationEx, pictureWithThumbnail, thumbnailAddressOf } from '@/app/objectStorage'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import type { Parameter } from '@/services/baseData'
import { GetParameterSettingsExt, type ParameterSettingExt } from '@/services/dictionaries'
import { settingsAction } from '@/services/lastAnswers'
import { sendRecordExclusively } from '@/sync/queue'
import noHead from '@/style/noHead.svg'
import { dayText, Utils } from '@/utils'
import {
  type CheckResult,
  type HealthCheck,
  type DetectionRecord,
  PREVENTION_SETTING_IDS,
  type Worker,
  type WorkerCounts,
  type WorkerFilter,
  type WorkerRecord,
  type WorkerRegistration,
  type WorkerSearch,
} from './records'

/** Replaces the middle of an identity card number, whatever its length. */
const COVER = '*'.repeat(11)

export const maskedIDCard = (IDCard?: string | null) =>
  IDCard ? `${IDCard.slice(0, 3)}${COVER}${IDCard.slice(-4)}` : ''

/** Portrait of a worker: a thumbnail or a placeholder, and the full picture, which is empty if there is none. */
const headOf = (address?: string | null) => ({
  HeadImgThumb: thumbnailAddressOf(address) || noHead,
  HeadImgPath: address ? ApplicationEx.fillSourceHost(address) : '',
})

const shown = (worker: Worker) => {
  const head = headOf(worker.HeadImg)
  return { ...worker, ...head, HeadImg: head.HeadImgPath || noHead, IDCardText: maskedIDCard(worker.IDCard) }
}
export type ShownWorker = ReturnType<typeof shown>

const findWorkers = pagedAction<WorkerSearch, Worker>('AntiepidemicPersonnelRecordGetSimplePageList')

export async function AntiepidemicPersonnelRecordGetSimplePageList(
  wish: Omit<WorkerSearch, 'OrderBy'>,
  page: PagingFields,
) {
  const found = await findWorkers({ ...wish, OrderBy: 'IsAbnormal desc, IsFollow desc, Name asc' }, page)
  return { ...found, Items: found.Items.map(shown) }
}

export const AntiepidemicPersonnelRecordGetTypeNumber = serverAction<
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
    .map((target) => ({ target, onLine: true, ...pictureWithThumbnail(target) }))

const workerOf = serverAction<string, WorkerRecord>('AntiepidemicPersonnelRecordGetDetaile')

export async function AntiepidemicPersonnelRecordGetDetaile(PRID: string) {
  const record = await workerOf(PRID)
  const { PersonnelRecordModel: person, RecentTravelModel: travel } = record
  return {
    ...record,
    RecentTravelModel: { ...travel, TravelDate: dayText(travel?.TravelDate) || null },
    ...headOf(person.HeadImg),
    IDCardText: maskedIDCard(person.IDCard),
    WorkTypeText: [person.WorkTypeParentName, person.WorkTypeName].filter(Boolean).join('/'),
    head: photosAt(person.HeadImg),
    locusMap: photosAt(person.LocusMapImg),
    reports: photosAt(person.Imgs),
  }
}

/** Each attempt must pass the same `saveLocalTime`: otherwise a worker could be registered twice. */
export const sendWorkerRegistration = (registration: WorkerRegistration, saveLocalTime: string) =>
  sendRecordExclusively({ saveLocalTime }, (post) =>
    post(registration.PRID ? 'AntiepidemicPersonnelRecordUpdate' : 'AntiepidemicPersonnelRecordCreate', registration),
  )

/** Returns the worker's state after the health check; nothing if the server doesn't send it. */
export const AntiepidemicDetectionInformationCreate = (check: HealthCheck & { PRID: string }, saveLocalTime: string) =>
  sendRecordExclusively(
    { saveLocalTime },
    async (post) =>
      (await post('AntiepidemicDetectionInformationCreate', check)).Callback as CheckResult | null | undefined,
  )

export const AntiepidemicDetectionInformationUpdate = serverAction<DetectionRecord>(
  'AntiepidemicDetectionInformationUpdate',
)

export const AntiepidemicDetectionInformationGetPage = pagedAction<{ PRID: string; OrderBy: string }, DetectionRecord>(
  'AntiepidemicDetectionInformationGetPage',
)

const settings = settingsAction<{ ParameterID: string } | { ParameterIDList: string[] }, Parameter>('GetParameter')

/** Returns 0 if there is no limit. */
export async function readMaxChecksPerDay(): Promise<number> {
  const [row] = await settings({ ParameterID: PREVENTION_SETTING_IDS.DAILY_LIMIT })
  return Number.parseInt(row?.Value ?? '', 10) || 0
}

/** For each kind of photo: 1 hides its field in the registration form, 2 makes the photo required, 3 optional. */
export interface PhotoRequirements {
  locusMap: number
  report: number
}
export const NO_PHOTO_FIELDS: PhotoRequirements = { locusMap: 1, report: 1 }
export const PHOTO_REQUIRED = 2

export async function readPhotoRequirements(): Promise<PhotoRequirements> {
  const rows = await settings({
    ParameterIDList: [PREVENTION_SETTING_IDS.HEALTH_REPORT, PREVENTION_SETTING_IDS.LOCUS_MAP],
  })
  const valueOf = (id: string) =>
    Number.parseInt(rows.find(({ ParameterID }) => ParameterID === id)?.Value ?? '', 10) || 1
  return { locusMap: valueOf(PREVENTION_SETTING_IDS.LOCUS_MAP), report: valueOf(PREVENTION_SETTING_IDS.HEALTH_REPORT) }
}

export const readWorkTypeSettings = () =>
  GetParameterSettingsExt({ ParameterID: PREVENTION_SETTING_IDS.WORK_TYPES, OrderBy: 'Number asc' })

export const workTypeTree = (types: readonly ParameterSettingExt[]) =>
  Utils.transformTreeData(types, 'ParameterExtName', 'desc', 'ParameterExtValue', 'ParameterValueID')
