import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { thumbnailAddressOf } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { useRecordChange } from '@/app/recordChange'
import { buildRecordHistory, useRecordDetail } from '@/components/detail'
import { NativeUtil } from '@/native'
import { routePath } from '@/native/addresses'
import {
  problemDeadline,
  eventOfProblemStep,
  FailedProblemSteps,
  PROBLEM_STATUS,
  ProblemRecordService,
  ProblemTrackingService,
  type ShownProblem,
  type ShownProblemStep,
} from '@/services/checkProblems'
import noPicture from '@/services/noPicture.svg'
import { lastSeenEventId } from '@/sync/seen'
import { logAndReturn, parseDeadline, timeDistance } from '@/utils'
import { offeredProblemSteps, problemHistoryStepLabels } from './steps'

const { REFRESH_LIST } = EventUtil.ENUMS
const { OPEN, UNASSIGNED } = PROBLEM_STATUS
const UNNAMED = { text: '', color: '' }
const names = { key: 'ProblemTrackingID', kind: 'ProblemTrackingType', kinds: problemHistoryStepLabels }

/** For example "3天4小时 (2026-12-25)后逾期". For a problem that was rectified or is finished, only the day. */
function deadlineText({ RectificationDate, RectificationDateText: day, Status }: ShownProblem): string {
  if (!RectificationDate || !day || (Status !== OPEN && Status !== UNASSIGNED)) return day
  const [deadline, now] = [parseDeadline(RectificationDate), new Date()]
  const distance = `${timeDistance(deadline, now)} (${day})`
  return deadline < now ? `已逾期${distance}` : `${distance}后逾期`
}

const entryOf = (step: ShownProblemStep) => ({
  ...step,
  CreateTime: step.textHint || step.CreateTime.slice(0, 16),
  head: thumbnailAddressOf(step.AccountHeadImg),
  imgs: step.imgs.map((picture) => (picture.FileUrl ? picture : { ...picture, thumb: noPicture, FileUrl: noPicture })),
})

async function load(CheckProblemID: string) {
  const record = await ProblemRecordService.readServerRecord(CheckProblemID)
  await FailedProblemSteps.removeSettled(record).catch(logAndReturn('forgetSettled'))
  const { problem, steps } = await ProblemRecordService.withPresentStatus(record)
  const unsent = await ProblemTrackingService.unsentSteps(CheckProblemID)
  const user = signedInUser()
  return {
    problem,
    deadline: deadlineText(problem),
    isLate: problemDeadline(problem).delay,
    history: buildRecordHistory(steps.map(entryOf), unsent, names).map((entry) => ({
      ...entry,
      kind: entry.kind ?? UNNAMED,
    })),
    seen: lastSeenEventId(steps.map((step) => eventOfProblemStep(step))),
    offered: user ? offeredProblemSteps(problem, user) : [],
  }
}

/** A problem, read from the server. When it changes, the page `path`, which has opened this one, reloads, too. */
export function useFollowedProblem(CheckProblemID: string, path: string) {
  const detail = useRecordDetail({
    load: () => load(CheckProblemID),
    silent: true,
    waiting: '',
    reloadOn: [REFRESH_LIST],
  })
  useEvent(REFRESH_LIST, () => {
    if (path) NativeUtil.triggerIn(path, REFRESH_LIST)
  })
  useRecordChange((id) => id === CheckProblemID, detail.reload)

  /** This page's route, in upper and lower case as in its address: events for this page need the same spelling. */
  const own = routePath(shell.views.current().address)

  return {
    detail,
    take: (ProblemTrackingType: number) =>
      NativeUtil.openPage('projectProblemsCommunicate', {
        CheckProblemID,
        path: own,
        ProblemTrackingType,
        seen: detail.data?.seen,
      }),
    showMarks({ IsMark, ProjectPicUrl: planUrl }: ShownProblem) {
      NativeUtil.session('markList', JSON.stringify(IsMark))
      NativeUtil.openPage('markerPage', { planUrl, onlyLook: true, path: own })
    },
  }
}
