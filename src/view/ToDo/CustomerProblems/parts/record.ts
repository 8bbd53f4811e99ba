import { computed } from 'vue'
import { shell } from '@shell'
import { showFailureUnlessShown } from '@/app/errorLog'
import { EventUtil, useEvent } from '@/app/events'
import { thumbnailAddressOf } from '@/app/objectStorage'
import { fillSourceHost, isExternalAddress } from '@/app/objectStorage/addresses'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import {
  type RecordAction,
  type HistoryEntry,
  blockActionsAfterFailedReload,
  useRecordDetail,
} from '@/components/detail'
import { RECORD_DELETED_EVENT } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { askToConfirmLoss } from '@/native/confirming'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { findPictureCopies } from '@/native/photos/imageCache'
import { createTapGuard, runWithWaitingLayer, runUntilDismissed } from '@/native/waiting'
import { readPlanMarks } from '@/services/checkProblems/places'
import {
  splitPictureAddresses,
  deleteRefusedHouseStep,
  downloadHouseProblem,
  HOUSE_PROBLEM_STATUS,
  HOUSE_PROBLEM_STEP,
  HomeCheckProblemGetSingle,
  HomeCheckProblemSycnAgain,
  type HomeCheckProblemModel,
  eventOfHouseStep,
  type HouseRecord,
  houseStepText,
  type HomeProblemTrackingModel,
  isHouseRectifier,
  storedHouseRecord,
  type UnsentHouseStep,
} from '@/services/houseProblems'
import noPicture from '@/services/noPicture.svg'
import { lastSeenEventId } from '@/sync/seen'
import { downloadAfterUnansweredForm } from '@/sync/storedLists'
import { logAndReturn, timeText, logHandledError } from '@/utils'

const OWN = 'customerProblemsDetail'
const { OPEN, RECTIFIED } = HOUSE_PROBLEM_STATUS
const { REPLY, RETURN, FEEDBACK } = HOUSE_PROBLEM_STEP

export interface HouseHistoryEntry extends HistoryEntry {
  /** The id of a reply that customer service hasn't received. */
  undeliveredReplyId?: string
  refused?: UnsentHouseStep
}

interface Shown {
  problem: HomeCheckProblemModel | null
  history: HouseHistoryEntry[]
  /** The id of the last event that the user has seen, to notice newer events before his next step. */
  seen: string
}

/** The phone's copies of pictures, by the complete addresses of the pictures. */
type Copies = ReadonlyMap<string, { path: string; thumbnail: string }>

/** The complete addresses of the pictures of a step; empty for a missing picture. */
const wholeAddresses = ({ Pics }: HomeProblemTrackingModel) =>
  splitPictureAddresses(Pics).map((address) => address && fillSourceHost(address))

/**
 * Returns the phone's copy of a picture, or else its address on the server. Pictures on external servers have no
 * thumbnail.
 */
function pictureOf(address: string, copies: Copies): GridPhoto {
  const copy = copies.get(address)
  if (copy) return { thumbnail: copy.thumbnail || copy.path, path: copy.path }
  if (!address) return { thumbnail: noPicture, path: noPicture }
  return { thumbnail: isExternalAddress(address) ? address : thumbnailAddressOf(address), path: address }
}

function headOf(address: string | null | undefined, copies: Copies): string {
  const copy = address && copies.get(fillSourceHost(address))
  return copy ? NativeUtil.transformUriToPlusLocal(copy.thumbnail || copy.path) : thumbnailAddressOf(address)
}

const kindOf = (type: string | number) => ({ text: `#${houseStepText(type) ?? ''}` })

function sentRow(tracking: HomeProblemTrackingModel, copies: Copies, onLine: boolean): HouseHistoryEntry {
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
    ...(onLine && Number(type) === REPLY && !isReqSuccess && { undeliveredReplyId: id }),
  }
}

function unsentRow(entry: UnsentHouseStep, copies: Copies): HouseHistoryEntry {
  const user = signedInUser()
  return {
    id: entry.saveLocalTime,
    kind: kindOf(entry.HomeProblemTrackingType),
    author: user?.UserName,
    head: headOf(user?.HeadImg, copies),
    firm: String(user?.CompanyModel?.name ?? user?.CompanyModel?.Name ?? ''),
    text: entry.Content,
    pictures: (entry.pics ?? []).map((path) => ({ path })),
    ...(entry.refusal === undefined ? { time: '待上传' } : { unsent: `提交失败：${entry.refusal}`, refused: entry }),
  }
}

async function shown({ problem, trackings, unsent }: HouseRecord, onLine: boolean): Promise<Shown> {
  const heads = [...trackings.map(({ AccountHeadImg }) => AccountHeadImg), signedInUser()?.HeadImg]
  const copies = await findPictureCopies([
    ...trackings.flatMap(wholeAddresses).filter(Boolean),
    ...heads.flatMap((head) => (head ? fillSourceHost(head) : [])),
  ])
  const history = [
    ...trackings.map((tracking) => sentRow(tracking, copies, onLine)),
    ...unsent.map((entry) => unsentRow(entry, copies)),
  ]
  return { problem, history, seen: lastSeenEventId(trackings.map(eventOfHouseStep)) }
}

/** Downloads a tapped picture before it is shown, so that the user can also see it offline later. */
async function keepPicture(picture: GridPhoto) {
  const { path } = picture
  if (!path?.startsWith('http') || isOffline()) return
  return runUntilDismissed(() => NativeUtil.bindImageSoure(picture, 'path', path, false, path, path)).catch(
    logAndReturn(OWN),
  )
}

function actionsFor(problem: HomeCheckProblemModel, seen: string, onLine: boolean): RecordAction[] {
  const user = signedInUser()
  const { HomeCheckProblemID: CheckProblemID, CheckProblemType, Status } = problem
  const action = (text: string, ProblemTrackingType: number, more: object = {}): RecordAction => ({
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

/**
 * A problem reported by customer service, with the steps open to the user. With `onLine` it is read from the server.
 */
export function useHouseProblem(HomeCheckProblemID: string, onLine: boolean) {
  let last: Shown | undefined

  async function load(): Promise<Shown> {
    const record = await (onLine ? HomeCheckProblemGetSingle : storedHouseRecord)(HomeCheckProblemID)
    // Keeps showing the problem after it was removed from the phone.
    if (!record.problem && last?.problem) return last
    if (!record.problem && !record.unsent.length && !last) throw new Error(`no house problem ${HomeCheckProblemID}`)
    last = await shown(record, onLine)
    return last
  }

  const detail = useRecordDetail<Shown>({
    id: HomeCheckProblemID,
    updateCopy: onLine ? undefined : () => downloadHouseProblem(HomeCheckProblemID),
    load,
    reloadOn: [EventUtil.ENUMS.REFRESH_LIST],
    failure: '获取数据失败',
    waiting: '',
    differs: (now, first) => now.problem?.Status !== first.problem?.Status,
  })
  useEvent(RECORD_DELETED_EVENT, detail.noteChange)
  if (!onLine)
    downloadAfterUnansweredForm(
      EventUtil.ENUMS.REFRESH_LIST,
      () => downloadHouseProblem(HomeCheckProblemID),
      detail.reload,
    )

  const once = createTapGuard()
  const pushAgain = (id: string) =>
    once(async () => {
      const isDone = await runWithWaitingLayer(() => HomeCheckProblemSycnAgain(id)).catch((error: unknown) => {
        showFailureUnlessShown(error)
        logHandledError(error, OWN)
      })
      if (isDone) detail.reload()
    })

  async function removeRefused(entry: UnsentHouseStep) {
    if (!(await askToConfirmLoss('提示', '文字和照片将从手机上删除，是否继续？', '删除'))) return
    await deleteRefusedHouseStep(entry)
    // Closes the page if the deleted step was all that it showed.
    if (detail.data?.problem || detail.data!.history.length > 1) detail.reload()
    else EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function showMarks(problem: HomeCheckProblemModel) {
    const marks = readPlanMarks(problem)
    if (!marks.length) return shell.toast('无位置标记信息')
    NativeUtil.session('markList', JSON.stringify(marks))
    NativeUtil.openPage('markerPage', { planUrl: fillSourceHost(problem.ProjectPicUrl ?? ''), onlyLook: true })
  }

  const actions = computed(() =>
    detail.data?.problem
      ? blockActionsAfterFailedReload(detail, actionsFor(detail.data.problem, detail.data.seen, onLine))
      : [],
  )
  return { detail, actions, pushAgain, removeRefused, showMarks, keepPicture }
}
