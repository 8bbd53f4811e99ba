import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { thumbnailOf } from '@/app/objectStorage'
import { signedInUser } from '@/app/permissions'
import { historyOf, useDetail } from '@/components/detail'
import { NativeUtil } from '@/native'
import { routePath } from '@/native/addresses'
import {
  deadlineOf,
  happeningOf,
  KeptSteps,
  PROBLEM_STATUS,
  ProblemRecordService,
  type ShownProblem,
  type ShownStep,
} from '@/services/checkProblems'
import noPicture from '@/services/noPicture.svg'
import { seenOf } from '@/sync/seen'
import { logged, readTime, timeDistance } from '@/utils'
import { offeredSteps, stepLabels } from './steps'

const { REFRESH_LIST } = EventUtil.ENUMS
const { OPEN, UNASSIGNED } = PROBLEM_STATUS
const UNNAMED = { text: '', color: '' }
const names = { key: 'ProblemTrackingID', kind: 'ProblemTrackingType', kinds: stepLabels }

/** "剩余" has no place here: "3天4小时 (2026-12-25)后逾期" */
function deadlineText({ RectificationDate, RectificationDateText: day, Status }: ShownProblem): string {
  if (!RectificationDate || !day || (Status !== OPEN && Status !== UNASSIGNED)) return day
  const [deadline, now] = [readTime(RectificationDate), new Date()]
  const distance = `${timeDistance(deadline, now)} (${day})`
  return deadline < now ? `已逾期${distance}` : `${distance}后逾期`
}

const entryOf = (step: ShownStep) => ({
  ...step,
  CreateTime: step.textHint || step.CreateTime.slice(0, 16),
  head: thumbnailOf(step.AccountHeadImg),
  imgs: step.imgs.map((picture) => (picture.FileUrl ? picture : { ...picture, thumb: noPicture, FileUrl: noPicture })),
})

async function load(CheckProblemID: string) {
  const record = await ProblemRecordService.followedRecord(CheckProblemID)
  const { problem, steps } = record
  await KeptSteps.forgetSettled(record).catch(logged('forgetSettled'))
  const user = signedInUser()
  return {
    problem,
    deadline: deadlineText(problem),
    isLate: deadlineOf(problem).delay,
    history: historyOf(steps.map(entryOf), [], names).map((entry) => ({ ...entry, kind: entry.kind ?? UNNAMED })),
    seen: seenOf(steps.map((step) => happeningOf(step))),
    offered: user ? offeredSteps(problem, user) : [],
  }
}

/** A problem as the server has it now. The page at `path`, which has led here, follows every change. */
export function useFollowedRecord(CheckProblemID: string, path: string) {
  const detail = useDetail({ load: () => load(CheckProblemID), silent: true, waiting: '', reloadOn: [REFRESH_LIST] })
  useEvent(REFRESH_LIST, () => {
    if (path) NativeUtil.triggerIn(path, REFRESH_LIST)
  })

  /** Openers write the route in letters of either case, and only the same ones lead back. */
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
