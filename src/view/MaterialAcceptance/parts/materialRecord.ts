import { computed, reactive, ref, watch } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { pictureWithThumbnail } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { reportRecordChange, useRecordChange } from '@/app/recordChange'
import { type HistoryEntry, useRecordDetail } from '@/components/detail'
import { refusalReasonOrText } from '@/components/form'
import { mayDataBeOutdated } from '@/components/list'
import { closePageWithReason } from '@/components/turnBack'
import { ENUMS } from '@/config/enums'
import { useQuery } from '@/router/query'
import {
  type AcceptancePersons,
  closeArrivalDrafts,
  type CountedQuantities,
  getMaterialAcceptanceDetail,
  hasMaterialArrived,
  isLaboratoryTestResult,
  type MaterialAcceptanceItem,
  type MaterialAcceptanceModel,
  type MaterialAcceptanceRecord,
  MATERIAL_STATUS,
  type MaterialTrack,
  findMaterialStepsOpenTo,
} from '@/services/materialAcceptance'
import { recordTimeInMs, timeText } from '@/utils'

/** The event that makes the detail page reload. */
export const MATERIAL_ACCEPTANCE_EDIT_KEY = '_m_a_m_a_e_'
/** The event with which another page returns the supervisor and the acceptor that the user has added. */
export const SUPERVISOR_CALLBACK = '_m_a_s_c_'
export const MATERIAL_DETAIL_ROUTE = 'materialAcceptanceDetail'

const { BACK_BUTTON } = EventUtil.ENUMS

export interface ShownMaterialBatch {
  model: MaterialAcceptanceModel
  items: (MaterialAcceptanceItem & { ReceiptNumber: number | string })[]
  /** The lines as they were loaded, without the quantities that the user has counted since. */
  seen: ShownMaterialBatch['items']
  tracks: MaterialTrack[]
  history: (HistoryEntry & { isTest: boolean })[]
  /** A step was sent since the last load, perhaps without a response: the server may have newer data. */
  isOutdated?: true
}

function entryOf(track: MaterialTrack, id: number): ShownMaterialBatch['history'][number] {
  const { CreaterName, CompanyLevelOrgName, CreateTime, MaterialAcceptanceType, Content } = track.TrackingModel
  return {
    id,
    kind: ENUMS.MATERIAL_ACCEPTANCE_TRACK_STATUS[MaterialAcceptanceType],
    author: CreaterName,
    firm: CompanyLevelOrgName,
    time: timeText(CreateTime),
    text: Content,
    isTest: isLaboratoryTestResult(track),
    pictures: (track.ImageList ?? []).map(({ FileUrl }) => {
      const { path, thumb: thumbnail } = pictureWithThumbnail(FileUrl)
      return { path, thumbnail }
    }),
  }
}

const timeOf = ({ TrackingModel }: MaterialTrack) => recordTimeInMs(TrackingModel.CreateTime)

/** Returns the steps of a batch, the newest last: as the server sends them, and as entries of the shown history. */
export function buildMaterialBatchHistory(
  TrackList: readonly MaterialTrack[] | null,
): Pick<ShownMaterialBatch, 'tracks' | 'history'> {
  const tracks = [...(TrackList ?? [])].sort((one, other) => timeOf(one) - timeOf(other))
  return { tracks, history: tracks.map(entryOf) }
}

/**
 * Adds the received quantity to each line. Before the arrival is confirmed, it starts with the planned quantity; in a
 * batch that was sent back, with the quantity counted before, even if that is 0.
 */
export function addReceivedQuantities({ MaterialAcceptanceModel, ItemList, TrackList }: MaterialAcceptanceRecord) {
  const isAwaited = MaterialAcceptanceModel.Status === MATERIAL_STATUS.ARRIVAL
  // Some servers send 0 instead of null before the first count.
  const isUncounted = isAwaited && !hasMaterialArrived(TrackList ?? [])
  // Some servers return removed lines, too.
  const present = (ItemList ?? []).filter(({ IsDeleted }) => !IsDeleted)
  return present.map((line) => {
    const counted = isUncounted ? null : line.ReceiptNumber
    return { ...line, ReceiptNumber: Number(counted ?? (isAwaited ? line.EntryNumber : null) ?? 0) }
  })
}

type Line = ShownMaterialBatch['items'][number]

const idOf = ({ MaterialAcceptanceItemID }: MaterialAcceptanceItem) => MaterialAcceptanceItemID!

/** Lines without a planned quantity have no upper limit. */
export const maxReceivedQuantity = ({ EntryNumber }: MaterialAcceptanceItem) => Number(EntryNumber) || Infinity

/** Returns the received quantities that the user has changed, by line id. */
export const findCountedQuantities = ({ seen, items }: Pick<ShownMaterialBatch, 'seen' | 'items'>): CountedQuantities =>
  Object.fromEntries(
    items
      .filter(({ ReceiptNumber }, index) => ReceiptNumber !== seen[index]?.ReceiptNumber)
      .map((line) => [idOf(line), line.ReceiptNumber]),
  )

/** Enters the quantities that the user has counted into newly loaded lines. */
export const enterCountedQuantities = (lines: readonly Line[], counted: CountedQuantities): Line[] =>
  lines.map((line) => ({ ...line, ReceiptNumber: counted[idOf(line)] ?? line.ReceiptNumber }))

const isCounted = ({ model }: ShownMaterialBatch) => model.Status === MATERIAL_STATUS.ARRIVAL

async function load(id: string): Promise<ShownMaterialBatch> {
  const record = await getMaterialAcceptanceDetail(id)
  return reactive({
    model: record.MaterialAcceptanceModel,
    ...buildMaterialBatchHistory(record.TrackList),
    items: addReceivedQuantities(record),
    seen: addReceivedQuantities(record),
  })
}

/**
 * Closes the user's drafts of arrivals that he can't confirm any more, mostly because a colleague has done so. Otherwise
 * they would count as unsent work for good.
 */
export async function closeDraftsOfPastArrivals(batches: readonly MaterialAcceptanceModel[]) {
  const past = batches.filter(({ Status }) => Status !== MATERIAL_STATUS.ARRIVAL)
  const hadPhotos = await closeArrivalDrafts(past.map((batch) => batch.MaterialAcceptanceID))
  if (hadPhotos) shell.toast('已无需确认到货，草稿中的照片已放入“APP相册”')
}

/** Loads the batch of the detail page, and finds the steps that the user can take. */
export function useMaterialBatch() {
  const query = useQuery({ id: 'text', call: 'text', parent: 'text', backRefresh: 'text' })
  const { call, parent } = query
  const id = ref(query.id)
  /**
   * The values that the opener's list shows for the batch, joined into one text. If they change, the opener is told.
   */
  let shownInList: string | undefined
  const shownOf = (
    { AcceptanceName, SupplyCategoryType, InspectionStatus, Status }: MaterialAcceptanceModel,
    status = Status,
  ) => [id.value, AcceptanceName, SupplyCategoryType, Number(InspectionStatus ?? 0), status].join()

  const detail = useRecordDetail({
    async load(): Promise<ShownMaterialBatch> {
      // Without an id the page closes at once: a promise that never resolves shows no error meanwhile.
      const record = await (id.value ? load(id.value) : new Promise<never>(() => undefined))
      const last = detail.data
      // After a reload of the same batch, keeps the quantities that the user has already counted.
      const isSameBatch = last?.model.MaterialAcceptanceID === record.model.MaterialAcceptanceID
      if (last && isSameBatch && isCounted(last) && isCounted(record))
        record.items = enterCountedQuantities(record.items, findCountedQuantities(last))
      shownInList ??= shownOf(record.model, Number(query.backRefresh || record.model.Status))
      return record
    },
    failure: refusalReasonOrText('获取失败'),
    waiting: () => (id.value ? '' : null),
  })
  const user = signedInUser()
  const steps = computed(() =>
    detail.data && user ? findMaterialStepsOpenTo(detail.data.model, detail.data.tracks, user) : [],
  )

  // Reports the id with which the page was opened: after "重新供货" it shows a new batch, which no other page has.
  const tellOpener = () => reportRecordChange(query.id, parent, call)

  function hasNews() {
    const { model, isOutdated } = detail.data ?? {}
    if (!model) return Boolean(query.backRefresh)
    return isOutdated || (shownInList !== undefined && (mayDataBeOutdated(detail) || shownOf(model) !== shownInList))
  }

  // Waits until the arrival form has disappeared: it would save the draft again.
  watch(
    () => detail.data,
    (record) => {
      if (record) void closeDraftsOfPastArrivals([record.model]).catch(logFailure)
    },
    { flush: 'post' },
  )
  useEvent(MATERIAL_ACCEPTANCE_EDIT_KEY, detail.reload)
  useRecordChange(
    (changed) => changed === id.value,
    () => {
      // Doesn't tell the opener of this change when the page closes: it has heard of it.
      shownInList = undefined
      detail.reload()
    },
  )
  useEvent(SUPERVISOR_CALLBACK, (_event, persons: AcceptancePersons) => {
    if (detail.data) Object.assign(detail.data.model, persons)
  })
  // Replaces only the default, so that a form on this page can still save or ask first.
  useEvent(BACK_BUTTON, (event) =>
    event.replaceDefault(() => {
      if (hasNews()) tellOpener()
      shell.views.current().close()
    }),
  )
  if (!query.id) closePageWithReason('参数非法')

  return {
    detail,
    steps,
    tellOpener,
    show(next: string) {
      id.value = next
      detail.reload()
    },
  }
}

export type MaterialBatch = ReturnType<typeof useMaterialBatch>
