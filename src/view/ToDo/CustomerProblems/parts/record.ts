import { computed } from 'vue'
import { shell } from '@shell'
import { tellUnlessTold } from '@/app/errorLog'
import { EventUtil, useEvent } from '@/app/events'
import { thumbnailOf } from '@/app/objectStorage'
import { fillSourceHost, isForeign } from '@/app/objectStorage/addresses'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { type Action, type HistoryEntry, onceLoaded, useDetail } from '@/components/detail'
import { DELETED } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { isLossConfirmed } from '@/native/confirming'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { findCopies } from '@/native/photos/imageCache'
import { forOneTap, whileWaiting, whileWanted } from '@/native/waiting'
import { marksOf } from '@/services/checkProblems/places'
import {
  addressesOf,
  deleteRefusedEntry,
  fetchHouseProblem,
  HOUSE_STATUS,
  HOUSE_STEP,
  HomeCheckProblemGetSingle,
  HomeCheckProblemSycnAgain,
  type HomeCheckProblemModel,
  houseHappeningOf,
  type HouseRecord,
  houseStepText,
  type HomeProblemTrackingModel,
  isHouseRectifier,
  storedHouseRecord,
  type UnsentEntry,
} from '@/services/houseProblems'
import noPicture from '@/services/noPicture.svg'
import { seenOf } from '@/sync/seen'
import { fetchLost } from '@/sync/storedLists'
import { logged, timeText, Utils } from '@/utils'
import { isSet } from '@/utils/flags'

const OWN = 'customerProblemsDetail'
const { OPEN, RECTIFIED } = HOUSE_STATUS
const { REPLY, RETURN, FEEDBACK } = HOUSE_STEP

export interface HouseEntryRow extends HistoryEntry {
  /** A reply that customer service hasn't got. */
  unheard?: string
  refused?: UnsentEntry
}

interface Shown {
  problem: HomeCheckProblemModel | null
  history: HouseEntryRow[]
  /** For the steps that are taken on it. */
  seen: string
}

/** By their whole addresses. */
type Copies = ReadonlyMap<string, { path: string; thumbnail: string }>

/** Empty for a picture that nobody has named. */
const wholeAddresses = ({ Pics }: HomeProblemTrackingModel) =>
  addressesOf(Pics).map((address) => address && fillSourceHost(address))

/** The phone's own copy, where there is one. Customer service has pictures elsewhere, too. */
function pictureOf(address: string, copies: Copies): GridPhoto {
  const copy = copies.get(address)
  if (copy) return { thumbnail: copy.thumbnail || copy.path, path: copy.path }
  if (!address) return { thumbnail: noPicture, path: noPicture }
  return { thumbnail: isForeign(address) ? address : thumbnailOf(address), path: address }
}

function headOf(address: string | null | undefined, copies: Copies): string {
  const copy = address && copies.get(fillSourceHost(address))
  return copy ? NativeUtil.transformUriToPlusLocal(copy.thumbnail || copy.path) : thumbnailOf(address)
}

const kindOf = (type: string | number) => ({ text: `#${houseStepText(type) ?? ''}` })

function sentRow(tracking: HomeProblemTrackingModel, copies: Copies, onLine: boolean): HouseEntryRow {
  const { HomeProblemTrackingID: id, HomeProblemTrackingType: type, AccountHeadImg, isReqSuccess } = tracking
  return {
    id,
    kind: kindOf(type),
    author: tracking.CreaterName ?? '',
    head: headOf(AccountHeadImg, copies),
    firm: tracking.CompanyLevelOrgName,
    time: timeText(tracking.CreateTime),
    text: tracking.Content,
    pictures: wholeAddresses(tracking).map((address) => pictureOf(address, copies)),
    ...(onLine && Number(type) === REPLY && !isSet(isReqSuccess) && { unheard: id }),
  }
}

function unsentRow(entry: UnsentEntry, copies: Copies): HouseEntryRow {
  const user = signedInUser()
  return {
    id: entry.saveLocalTime,
    kind: kindOf(entry.HomeProblemTrackingType),
    author: user?.UserName,
    head: headOf(user?.HeadImg, copies),
    firm: String(user?.CompanyModel?.name ?? user?.CompanyModel?.Name ?? ''),
    text: entry.Content,
    pictures: (entry.pics ?? []).map((path) => ({ path })),
    ...(entry.refusal === undefined ? { time: '待上传' } : { unsent: `未被接受：${entry.refusal}`, refused: entry }),
  }
}

async function shown({ problem, trackings, unsent }: HouseRecord, onLine: boolean): Promise<Shown> {
  const heads = [...trackings.map(({ AccountHeadImg }) => AccountHeadImg), signedInUser()?.HeadImg]
  const copies = await findCopies([
    ...trackings.flatMap(wholeAddresses).filter(Boolean),
    ...heads.flatMap((head) => (head ? fillSourceHost(head) : [])),
  ])
  const history = [
    ...trackings.map((tracking) => sentRow(tracking, copies, onLine)),
    ...unsent.map((entry) => unsentRow(entry, copies)),
  ]
  return { problem, history, seen: seenOf(trackings.map(houseHappeningOf)) }
}

/** The picture that was tapped comes to the phone first, so that it is there again without a network. */
async function keepPicture(picture: GridPhoto) {
  const { path } = picture
  if (!path?.startsWith('http') || isOffline()) return
  return whileWanted(() => NativeUtil.bindImageSoure(picture, 'path', path, false, path, path)).catch(logged(OWN))
}

function actionsFor(problem: HomeCheckProblemModel, seen: string, onLine: boolean): Action[] {
  const user = signedInUser()
  const { HomeCheckProblemID: CheckProblemID, CheckProblemType, Status } = problem
  const action = (text: string, ProblemTrackingType: number, more: object = {}): Action => ({
    text,
    run: () =>
      NativeUtil.openPage('customerProblemsCommunicate', {
        CheckProblemID,
        parent: OWN,
        onLine,
        ProblemTrackingType,
        seen,
        ...more,
      }),
  })
  const mayReply = Status === OPEN && user && isHouseRectifier(problem, user)
  return [
    ...(Status === OPEN || Status === RECTIFIED ? [{ ...action('过程反馈', FEEDBACK), isPlain: true }] : []),
    ...(mayReply ? [action('退回问题', RETURN), action('整改回复', REPLY, { CheckProblemType })] : []),
  ]
}

/** What customer service has found, from the phone or from the server, and what its user may do about it. */
export function useHouseRecord(HomeCheckProblemID: string, onLine: boolean) {
  let last: Shown | undefined

  async function load(): Promise<Shown> {
    const record = await (onLine ? HomeCheckProblemGetSingle : storedHouseRecord)(HomeCheckProblemID)
    // Once it has left the phone, what is in sight stays.
    if (!record.problem && last?.problem) return last
    if (!record.problem && !record.unsent.length && !last) throw new Error(`no house problem ${HomeCheckProblemID}`)
    last = await shown(record, onLine)
    return last
  }

  const detail = useDetail<Shown>({
    load,
    reloadOn: [EventUtil.ENUMS.REFRESH_LIST],
    failure: '获取数据失败',
    waiting: '',
    differs: (now, first) => now.problem?.Status !== first.problem?.Status,
  })
  useEvent(DELETED, detail.changed)
  if (!onLine) fetchLost(EventUtil.ENUMS.REFRESH_LIST, () => fetchHouseProblem(HomeCheckProblemID), detail.reload)

  const once = forOneTap()
  const pushAgain = (id: string) =>
    once(async () => {
      const isDone = await whileWaiting(() => HomeCheckProblemSycnAgain(id)).catch((error: unknown) => {
        tellUnlessTold(error)
        Utils.showErrorTips(error, OWN)
      })
      if (isDone) detail.reload()
    })

  async function removeRefused(entry: UnsentEntry) {
    if (!(await isLossConfirmed('提示', '文字和照片将从手机上删除，是否继续？', '删除'))) return
    await deleteRefusedEntry(entry)
    // Without its problem nothing is left to be seen.
    if (detail.data?.problem || detail.data!.history.length > 1) detail.reload()
    else EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function showMarks(problem: HomeCheckProblemModel) {
    const marks = marksOf(problem)
    if (!marks.length) return shell.toast('无位置标记信息')
    NativeUtil.session('markList', JSON.stringify(marks))
    NativeUtil.openPage('markerPage', { planUrl: fillSourceHost(problem.ProjectPicUrl ?? ''), onlyLook: true })
  }

  const actions = computed(() =>
    detail.data?.problem ? onceLoaded(detail, actionsFor(detail.data.problem, detail.data.seen, onLine)) : [],
  )
  return { detail, actions, pushAgain, removeRefused, showMarks, keepPicture }
}
