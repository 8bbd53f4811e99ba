import type { Transaction } from '@shell'
import { post, refusalOf, STATE } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { NativeUtil } from '@/native'
import type { UploadedFile } from '@/native/transfers'
import { Utils } from '@/utils'
import { UserError } from '@/utils/userError'
import type { Report } from './area'
import { type Photo, sendPhotos } from './photos'
import { type Effect, type Queue, type QueuedRecord, sendQueue, UnsentError } from './queue'
import { noReport } from './store'

/** What somebody did to a problem: a reply, an agreement, a return. */
export type TrackingStep = QueuedRecord & { pics?: Photo[] | null; Content?: string | null }

interface StepKind {
  action: EndpointKey
  /** The problem's status afterwards, where the step changes it. */
  status?: number
  /** The kind that the server expects in the request, where it isn't the step's own. */
  sentAs?: number
}

/** The steps of one kind of problem, from the queue of this phone to the copies of what the server knows. */
export interface TrackingPlan {
  queue: string
  /** Keeps the steps that the server turned down, with its reason. Without it they stay in the queue. */
  refused?: string
  tracking: { table: string; key: string; model: string; images: string; kind: string }
  problem: { table: string; key: string }
  kinds: Record<number, StepKind>
  /** The server wants the addresses in the record itself, too. */
  namesPhotos?: boolean
}

interface TrackingImage {
  FileUrl: string
}

/** Asking again would bring the same answer, or do today what was meant for another day. */
const FINAL_REFUSALS: number[] = [STATE.REFUSED, STATE.ASK_ADMINISTRATOR, STATE.ALREADY_HANDLED]

const fieldOf = (row: object, field: string) => (row as Record<string, unknown>)[field]

const kindOf = ({ kinds, tracking }: TrackingPlan, step: object): StepKind | undefined =>
  kinds[Number(fieldOf(step, tracking.kind))]

const labelOf = ({ Content }: TrackingStep) => Content || '跟踪记录'

const pathOf = (photo: Photo) => (typeof photo === 'string' ? photo : photo.target ?? photo.source)

/** Lays the steps that still wait over what the server says, so that nobody is asked to answer a problem twice. */
export async function withWaitingSteps<Problem extends object>(
  plan: TrackingPlan, problems: readonly Problem[], transaction?: Transaction,
) {
  const { key } = plan.problem
  const statuses = new Map<unknown, number>()
  for (const step of await DBUtils.sql.select<TrackingStep>(plan.queue, null, transaction)) {
    const status = kindOf(plan, step)?.status
    if (status !== undefined) statuses.set(fieldOf(step, key), status)
  }
  return problems.map((problem) => {
    const ServerStatus = fieldOf(problem, 'Status')
    return { ...problem, Status: statuses.get(fieldOf(problem, key)) ?? ServerStatus, ServerStatus }
  })
}

/** Gives the phone's copy of the problem the status that it has now: the server's, and then what still waits. */
async function showStatus(plan: TrackingPlan, step: object, transaction: Transaction, status?: number) {
  const { table, key } = plan.problem
  const [known] = await DBUtils.sql.select<{ Status: number; ServerStatus?: number }>(
    table, { [key]: fieldOf(step, key) }, transaction)
  if (!known) return
  const problem = { ...known, Status: status ?? known.ServerStatus ?? known.Status }
  await DBUtils.saveRecords(table, key, await withWaitingSteps(plan, [problem], transaction), transaction)
}

/** What stands on the phone as others will see it needs no download. */
async function keepPictures(photos: readonly Photo[], files: readonly UploadedFile[]) {
  for (const [index, photo] of photos.entries()) {
    if (typeof photo !== 'string' && photo.foreground !== undefined) continue
    await NativeUtil.saveImageSource(pathOf(photo), files[index]!.Address, true)
      .catch((error: unknown) => Utils.showErrorTips(error, 'keepPictures'))
  }
}

/** Answers what the phone has to change when the server has accepted. */
async function sendStep(plan: TrackingPlan, step: TrackingStep, report: Report): Promise<Effect> {
  const { tracking } = plan
  const kind = kindOf(plan, step)
  if (!kind) throw new UserError('未知的跟踪类型')
  const photos = step.pics ?? []
  const files = await sendPhotos(photos, (percent) => report(percent * 0.9))
  await keepPictures(photos, files)
  const images = files.map(({ Address, FileType }, Number) => ({ FileUrl: Address, FileType, Number }))
  const model = {
    ...step, pics: photos.map(pathOf), ...(kind.sentAs && { [tracking.kind]: kind.sentAs }),
    ...(plan.namesPhotos && { Pics: files.map(({ Address }) => Address).join() }),
  }
  const { PostContent } = await post<Record<string, unknown> | null>(kind.action, {
    PostContent: { [tracking.model]: model, ...(images.length && { [tracking.images]: images }) },
  })
  const accepted = PostContent?.[tracking.model]
  const pics = ((PostContent?.[tracking.images] ?? []) as TrackingImage[]).map(({ FileUrl }) => FileUrl)
  return async (transaction) => {
    if (accepted) await DBUtils.saveRecords(tracking.table, tracking.key, { ...accepted, pics }, transaction)
    if (kind.status !== undefined) await showStatus(plan, step, transaction, kind.status)
  }
}

/** Takes the step over into the table of the refused ones; everything else that goes wrong is thrown on. */
function keepRefused(plan: TrackingPlan, step: TrackingStep, failure: unknown): { reason: string; effect: Effect } {
  const refusal = refusalOf(failure)
  // The server's own trouble decides nothing.
  if (refusal && !FINAL_REFUSALS.includes(refusal.State)) throw new UserError(refusal.Msg)
  const { refused } = plan
  if (!refusal || !refused) throw failure
  const effect: Effect = async (transaction) => {
    await DBUtils.saveRecords(refused, 'saveLocalTime', { ...step, refusal: refusal.Msg }, transaction)
    await showStatus(plan, step, transaction)
  }
  return { reason: refusal.Msg, effect }
}

/** Sends the steps that wait: all of them, or those that meet the condition. */
export async function sendSteps(plan: TrackingPlan, report: Report, waiting?: Record<string, unknown>): Promise<void> {
  const refused: UnsentError['records'] = []
  const queue: Queue<TrackingStep> = {
    table: plan.queue,
    waiting,
    about: (step) => fieldOf(step, plan.problem.key),
    label: labelOf,
    async send(step, reportStep) {
      try {
        return await sendStep(plan, step, reportStep)
      } catch (failure) {
        const { reason, effect } = keepRefused(plan, step, failure)
        refused.push({ label: labelOf(step), reason })
        return effect
      }
    },
  }
  const unsent = await sendQueue(queue, report).then(() => [], (error: unknown) => {
    if (error instanceof UnsentError) return error.records
    throw error
  })
  if (refused.length + unsent.length) throw new UnsentError([...refused, ...unsent])
}

/** Keeps a step until the next synchronisation; the phone's copy of its problem shows the effect at once. */
export const queueStep = (plan: TrackingPlan, step: TrackingStep): Promise<void> =>
  within(undefined, async (transaction) => {
    await DBUtils.saveRecords(plan.queue, 'saveLocalTime', step, transaction)
    await showStatus(plan, step, transaction)
  })

/** Sends a step now. Those of its problem that wait go first, or it would overtake them. */
export async function submitStep(plan: TrackingPlan, step: TrackingStep, report: Report): Promise<void> {
  const sameProblem = { [plan.problem.key]: fieldOf(step, plan.problem.key) }
  if ((await DBUtils.sql.select(plan.queue, sameProblem)).length) {
    await sendSteps(plan, noReport, sameProblem).catch((error: unknown) => Utils.showErrorTips(error, 'submitStep'))
    if ((await DBUtils.sql.select(plan.queue, sameProblem)).length) throw new UserError('此前的跟踪记录尚未上传，请稍后再试')
  }
  const effect = await sendStep(plan, step, report)
  // The server has it; the phone's copies can catch up with the next synchronisation.
  await within(undefined, effect).catch((error: unknown) => Utils.showErrorTips(error, 'submitStep'))
}
