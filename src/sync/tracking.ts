import type { Transaction } from '@shell'
import { fillSourceHost } from '@/app/objectStorage/addresses'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { runInTransaction } from '@/db/connection'
import { NativeUtil } from '@/native'
import { deleteUnusedFilesOfRow } from '@/native/photos/owners'
import type { UploadedFile } from '@/native/transfers'
import { logAndReturn } from '@/utils'
import { UserError } from '@/utils/userError'
import type { ReportProgress } from './area'
import { noteAcceptedRecordChanges } from './changedHere'
import { numberedImageRecords, type PhotoToSend, sendPhotos } from './photos'
import {
  type MoveAfterRefusal,
  type PhoneTableUpdate,
  type PostRecord,
  type RecordQueue,
  type QueuedRecord,
  sendRecordExclusively,
  sendRecordQueue,
} from './queue'
import { assertStepNotLate, type RecordBeforeStep } from './seen'
import { ignoreProgress } from './store'

/** A step that a user takes on a problem, such as a reply, an approval or a return. */
export type TrackingStep = QueuedRecord & {
  pics?: PhotoToSend[] | null
  Content?: string | null
  /** The user took the step on a record loaded from the server: the phone's copies are not updated. */
  onLine?: boolean
  /** The id of the last event that the author had seen. It is not sent to the server. */
  seen?: string
}

interface StepKind {
  action: EndpointKey
  /** The problem's status after the step; absent when the step doesn't change it. */
  status?: number
}

/** How the steps on one kind of problem are stored on the phone and sent to the server. */
export interface TrackingPlan {
  queue: string
  afterRefusal: MoveAfterRefusal
  tracking: { table: string; key: string; model: string; images: string; kind: string }
  /** `field` is the field of a step that holds the problem's id; `key` when absent. */
  problem: { table: string; key: string; field?: string }
  kinds: Record<number, StepKind>
  /** Reads a problem from the server, to check a step of this kind before it is sent. */
  readBeforeStep: (problem: string, kind: number) => Promise<RecordBeforeStep>
  /** Puts the full addresses of the photos into the step itself, too, not only into a separate list. */
  namesPhotos?: boolean
}

interface TrackingImage {
  FileUrl: string
}

const fieldOf = (row: object, field: string) => (row as Record<string, unknown>)[field]

const kindOf = ({ kinds, tracking }: TrackingPlan, step: object): StepKind | undefined =>
  kinds[Number(fieldOf(step, tracking.kind))]

const problemOf = ({ problem: { key, field = key } }: TrackingPlan, step: object) => fieldOf(step, field)

const labelOf = ({ Content }: TrackingStep) => Content || '跟踪记录'

const pathOf = (photo: PhotoToSend) => (typeof photo === 'string' ? photo : (photo.target ?? photo.source))

/**
 * Gives the problems the status that they will have after the steps that still wait, so that the user isn't asked to
 * answer a problem twice.
 */
export async function withStatusAfterWaitingSteps<Problem extends object>(
  plan: TrackingPlan,
  problems: readonly Problem[],
  transaction?: Transaction,
) {
  const { key } = plan.problem
  const statuses = new Map<unknown, number>()
  for (const step of await DBUtils.sql.select<TrackingStep>(plan.queue, null, transaction)) {
    const status = kindOf(plan, step)?.status
    if (status !== undefined) statuses.set(problemOf(plan, step), status)
  }
  return problems.map((problem) => {
    const ServerStatus = fieldOf(problem, 'Status')
    return { ...problem, Status: statuses.get(fieldOf(problem, key)) ?? ServerStatus, ServerStatus }
  })
}

/**
 * Updates the status in the phone's copy of the problem: the server's status, or the one after the steps that still
 * wait.
 */
async function showStatus(plan: TrackingPlan, step: object, transaction: Transaction, status?: number) {
  const { table, key } = plan.problem
  const [storedProblem] = await DBUtils.sql.select<{ Status: number; ServerStatus?: number }>(
    table,
    { [key]: problemOf(plan, step) },
    transaction,
  )
  if (!storedProblem) return
  const problem = { ...storedProblem, Status: status ?? storedProblem.ServerStatus ?? storedProblem.Status }
  await DBUtils.saveRecords(table, key, await withStatusAfterWaitingSteps(plan, [problem], transaction), transaction)
}

/**
 * Registers sent photos as the phone's copies, so that they needn't be downloaded. Skips photos with a layer: the
 * server has merged them into another picture.
 */
export async function registerSentPhotosAsDownloaded(photos: readonly PhotoToSend[], files: readonly UploadedFile[]) {
  for (const [index, photo] of photos.entries()) {
    if (typeof photo !== 'string' && photo.foreground !== undefined) continue
    await NativeUtil.saveImageSource(pathOf(photo), files[index]!.Address, true).catch(logAndReturn('keepPictures'))
  }
}

interface Accepted {
  /** The content of the server's response. */
  answer: unknown
  /** Changes to the phone's tables. Absent when there are none: a transaction without any statement would never end. */
  effect?: PhoneTableUpdate
}

/** The step as it is sent to the server. */
function modelOf(
  { namesPhotos }: TrackingPlan,
  step: TrackingStep,
  photos: readonly PhotoToSend[],
  files: readonly UploadedFile[],
) {
  const { saveLocalTime, ...fields } = { ...step, pics: photos.map(pathOf), seen: undefined }
  if (!namesPhotos) return { saveLocalTime, ...fields }
  return { ...fields, ...(files.length && { Pics: files.map(({ Address }) => Address).join() }) }
}

/**
 * The accepted step as the phone stores it. Where the step doesn't name its pictures, they come from a separate list of
 * the response.
 */
function copyOf({ namesPhotos, tracking }: TrackingPlan, answer: Record<string, unknown> | null) {
  const accepted = answer?.[tracking.model]
  if (!accepted || namesPhotos) return accepted
  const images = (answer[tracking.images] ?? []) as TrackingImage[]
  return { ...accepted, pics: images.length ? images.map(({ FileUrl }) => FileUrl) : null }
}

/** Throws if the step is late (see `assertStepNotLate`). Mere messages never are. */
export async function assertTrackingStepNotLate(plan: TrackingPlan, step: object, seen?: string): Promise<void> {
  if (kindOf(plan, step)?.status === undefined) return
  await assertStepNotLate(seen, () =>
    plan.readBeforeStep(String(problemOf(plan, step)), Number(fieldOf(step, plan.tracking.kind))),
  )
}

async function sendStep(
  plan: TrackingPlan,
  step: TrackingStep,
  report: ReportProgress,
  post: PostRecord,
): Promise<Accepted> {
  const { tracking } = plan
  const kind = kindOf(plan, step)
  if (!kind) throw new UserError('未知的跟踪类型')
  const photos = step.pics ?? []
  const sent = await sendPhotos(photos, (percent) => report(percent / 2))
  report(50)
  const files = plan.namesPhotos ? sent.map((file) => ({ ...file, Address: fillSourceHost(file.Address) })) : sent
  if (!step.onLine) await registerSentPhotosAsDownloaded(photos, files)
  const images = numberedImageRecords(files)
  // Checks this only now, since uploading the photos may have taken minutes.
  await assertTrackingStepNotLate(plan, step, step.seen)
  const { PostContent } = await post<Record<string, unknown> | null>(kind.action, {
    [tracking.model]: modelOf(plan, step, photos, files),
    ...(images.length && { [tracking.images]: images }),
  })
  noteAcceptedRecordChanges(String(problemOf(plan, step)))
  report(100)
  const accepted = copyOf(plan, PostContent)
  async function effect(transaction: Transaction) {
    if (accepted) await DBUtils.saveRecords(tracking.table, tracking.key, accepted, transaction)
    if (kind!.status !== undefined) await showStatus(plan, step, transaction, kind!.status)
  }
  const changes = !step.onLine && (accepted || kind.status !== undefined)
  return { answer: PostContent, effect: changes ? effect : undefined }
}

/** The tables for waiting and refused steps, and how a refused step is undone on the phone. */
export const createTrackingStepQueue = (
  plan: TrackingPlan,
): Pick<RecordQueue<QueuedRecord>, 'table' | 'afterRefusal' | 'takeBack'> => ({
  table: plan.queue,
  afterRefusal: plan.afterRefusal,
  takeBack: (step) => (transaction) => showStatus(plan, step, transaction),
})

/** Sends all waiting steps, or those that match the condition `waiting`. */
export const sendWaitingTrackingSteps = (
  plan: TrackingPlan,
  report: ReportProgress,
  waiting?: Record<string, unknown>,
): Promise<void> =>
  sendRecordQueue<TrackingStep>(
    {
      ...createTrackingStepQueue(plan),
      waiting,
      label: labelOf,
      subjectOf: (step) => problemOf(plan, step),
      send: async (step, reportStep, post) => (await sendStep(plan, step, reportStep, post)).effect,
    },
    report,
  )

/** Saves a step for the next synchronisation. The phone's copy of the problem shows the new status at once. */
export const queueTrackingStep = (plan: TrackingPlan, step: TrackingStep): Promise<void> =>
  runInTransaction(undefined, async (transaction) => {
    await DBUtils.saveRecords(plan.queue, 'saveLocalTime', step, transaction)
    await showStatus(plan, step, transaction)
  })

/** A step that the server has not accepted: it waits, or was refused. */
export type UnsentTrackingStep<Step> = Step & {
  /** The server's reason for refusing the step; absent while the step waits. */
  refusal?: string
}

/** The user's unsent steps on a problem: first the refused ones, then those that wait. */
export async function readUnsentTrackingSteps<Step extends TrackingStep>(plan: TrackingPlan, id: string) {
  const { key, field = key } = plan.problem
  const tables = [plan.afterRefusal.moveTo, plan.queue]
  return (
    await Promise.all(tables.map((table) => DBUtils.sql.select<UnsentTrackingStep<Step>>(table, { [field]: id })))
  ).flat()
}

/** Deletes a refused step that its author gives up, and its photos. */
export async function deleteRefusedTrackingStep(plan: TrackingPlan, step: TrackingStep): Promise<void> {
  await DBUtils.sql.delete(plan.afterRefusal.moveTo, { saveLocalTime: step.saveLocalTime })
  await deleteUnusedFilesOfRow(step)
}

/** Sends the steps of the same problem that still wait: a new one must not overtake them. Throws when some remain. */
export async function sendEarlierTrackingSteps(plan: TrackingPlan, step: object): Promise<void> {
  const { key, field = key } = plan.problem
  const sameProblem = { [field]: problemOf(plan, step) }
  if (!(await DBUtils.sql.select(plan.queue, sameProblem)).length) return
  await sendWaitingTrackingSteps(plan, ignoreProgress, sameProblem).catch(logAndReturn('sendEarlier'))
  if ((await DBUtils.sql.select(plan.queue, sameProblem)).length)
    throw new UserError('此前的跟踪记录尚未上传，请稍后再试')
}

/** Sends a step at once, even if earlier ones still wait. Returns the content of the response. */
export async function submitTrackingStepAtOnce(
  plan: TrackingPlan,
  step: TrackingStep,
  report: ReportProgress,
): Promise<unknown> {
  const { answer, effect } = await sendRecordExclusively(step, (post) => sendStep(plan, step, report, post))
  // Only logs a failure: the server has the step, and the next synchronisation updates the phone's copies.
  if (effect) await runInTransaction(undefined, effect).catch(logAndReturn('submitStep'))
  return answer
}

/** Sends the waiting steps of the problem, then this one. Returns the content of the response. */
export async function submitTrackingStep(
  plan: TrackingPlan,
  step: TrackingStep,
  report: ReportProgress,
): Promise<unknown> {
  await sendEarlierTrackingSteps(plan, step)
  return submitTrackingStepAtOnce(plan, step, report)
}
