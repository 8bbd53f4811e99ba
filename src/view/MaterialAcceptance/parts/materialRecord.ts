import { computed, reactive, ref } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { pictureAt } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { type HistoryEntry, useDetail } from '@/components/detail'
import { withReason } from '@/components/form'
import { isUncertain } from '@/components/list'
import { turnBack } from '@/components/turnBack'
import { ENUMS } from '@/config/enums'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import {
  type AcceptancePersons,
  getMaterialAcceptanceDetail,
  isTestResult,
  type MaterialAcceptanceItem,
  type MaterialAcceptanceModel,
  MATERIAL_STATUS,
  type MaterialTrack,
  openSteps,
} from '@/services/materialAcceptance'
import { momentOf, timeText } from '@/utils'

/** By this event the pages that are opened here ask for a reload. */
export const MATERIAL_ACCEPTANCE_EDIT_KEY = '_m_a_m_a_e_'
/** By this one the missing persons come. */
export const SUPERVISOR_CALLBACK = '_m_a_s_c_'
export const OWN_ROUTE = 'materialAcceptanceDetail'

const { BACK_BUTTON } = EventUtil.ENUMS

export interface ShownMaterial {
  model: MaterialAcceptanceModel
  items: (MaterialAcceptanceItem & { ReceiptNumber: number })[]
  /** The same before anybody has counted here. */
  seen: ShownMaterial['items']
  tracks: MaterialTrack[]
  history: (HistoryEntry & { isTest: boolean })[]
  /** A step went to the server: until the next load it may know more, also when no answer came. */
  isOutdated?: true
}

function entryOf(track: MaterialTrack, id: number): ShownMaterial['history'][number] {
  const { CreaterName, CompanyLevelOrgName, CreateTime, MaterialAcceptanceType, Content } = track.TrackingModel
  return {
    id,
    kind: ENUMS.MATERIAL_ACCEPTANCE_TRACK_STATUS[MaterialAcceptanceType],
    author: CreaterName,
    firm: CompanyLevelOrgName,
    time: timeText(CreateTime),
    text: Content,
    isTest: isTestResult(track),
    pictures: (track.ImageList ?? []).map(({ FileUrl }) => {
      const { path, thumb: thumbnail } = pictureAt(FileUrl)
      return { path, thumbnail }
    }),
  }
}

const timeOf = ({ TrackingModel }: MaterialTrack) => momentOf(TrackingModel.CreateTime)

/** What has happened to a batch, the newest last. */
export function pastOf(TrackList: readonly MaterialTrack[] | null): Pick<ShownMaterial, 'tracks' | 'history'> {
  const tracks = [...(TrackList ?? [])].sort((one, other) => timeOf(one) - timeOf(other))
  return { tracks, history: tracks.map(entryOf) }
}

/** What is planned counts as received until somebody says otherwise. */
export const withReceived = ({ Status }: MaterialAcceptanceModel, lines: readonly MaterialAcceptanceItem[] | null) =>
  (lines ?? []).map((line) => {
    const ReceiptNumber = Number((Status === MATERIAL_STATUS.ARRIVAL ? line.EntryNumber : line.ReceiptNumber) ?? 0)
    return { ...line, ReceiptNumber }
  })

type Line = ShownMaterial['items'][number]

const idOf = ({ MaterialAcceptanceItemID }: MaterialAcceptanceItem) => MaterialAcceptanceItemID

/** What somebody has counted stays with its line, as far as so much is still to come. */
export function layCounts({ seen, items }: Pick<ShownMaterial, 'seen' | 'items'>, now: readonly Line[]): Line[] {
  const find = (lines: readonly Line[], line: Line) => lines.find((other) => idOf(other) === idOf(line))
  return now.map((line) => {
    const [before, own] = [find(seen, line), find(items, line)]
    if (!before || !own || own.ReceiptNumber === before.ReceiptNumber) return { ...line }
    return { ...line, ReceiptNumber: Math.min(own.ReceiptNumber, Number(line.EntryNumber) || Infinity) }
  })
}

const isCounted = ({ model }: ShownMaterial) => model.Status === MATERIAL_STATUS.ARRIVAL

async function load(id: string): Promise<ShownMaterial> {
  const { MaterialAcceptanceModel: model, ItemList, TrackList } = await getMaterialAcceptanceDetail(id)
  return reactive({
    model,
    ...pastOf(TrackList),
    items: withReceived(model, ItemList),
    seen: withReceived(model, ItemList),
  })
}

/** A batch, and what its user may do with it now. */
export function useMaterialRecord() {
  const query = useQuery({ id: 'text', call: 'text', parent: 'text', backRefresh: 'text' })
  const { call, parent } = query
  const id = ref(query.id)
  /** What lists show of the batch, as the opener has it. */
  let known: string | undefined
  const shownOf = (
    { AcceptanceName, SupplyCategoryType, InspectionStatus, Status }: MaterialAcceptanceModel,
    status = Status,
  ) => [id.value, AcceptanceName, SupplyCategoryType, Number(InspectionStatus ?? 0), status].join()

  const detail = useDetail({
    async load(): Promise<ShownMaterial> {
      // The page closes.
      const record = await (id.value ? load(id.value) : new Promise<never>(() => undefined))
      const last = detail.data
      // Whoever counts on while it is read anew doesn't begin again.
      const isSameBatch = last?.model.MaterialAcceptanceID === record.model.MaterialAcceptanceID
      if (last && isSameBatch && isCounted(last) && isCounted(record)) record.items = layCounts(last, record.items)
      known ??= shownOf(record.model, Number(query.backRefresh || record.model.Status))
      return record
    },
    failure: withReason('获取失败'),
    waiting: () => (id.value ? '' : null),
  })
  const user = signedInUser()
  const steps = computed(() => (detail.data && user ? openSteps(detail.data.model, detail.data.tracks, user) : []))

  const tellOpener = () => {
    if (call && parent) NativeUtil.triggerIn(parent, call)
  }

  function hasNews() {
    const { model, isOutdated } = detail.data ?? {}
    return model ? isOutdated || isUncertain(detail) || shownOf(model) !== known : Boolean(query.backRefresh)
  }

  useEvent(MATERIAL_ACCEPTANCE_EDIT_KEY, detail.reload)
  useEvent(SUPERVISOR_CALLBACK, (_event, persons: AcceptancePersons) => {
    if (detail.data) Object.assign(detail.data.model, persons)
  })
  // Not before a form on the page has asked about what was entered.
  useEvent(BACK_BUTTON, (event) =>
    event.replaceDefault(() => {
      if (hasNews()) tellOpener()
      shell.views.current().close()
    }),
  )
  if (!query.id) turnBack('参数非法')

  return {
    detail,
    steps,
    tellOpener,
    /** The page goes on with another batch. */
    show(next: string) {
      id.value = next
      detail.reload()
    },
  }
}

export type MaterialRecord = ReturnType<typeof useMaterialRecord>
