import type { Transaction } from '@shell'
import { fillSourceHost } from '@/app/objectStorage/addresses'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { within } from '@/db/connection'
import { NativeUtil } from '@/native'
import { releaseFilesOf } from '@/native/photos/owners'
import type { UploadedFile } from '@/native/transfers'
import { logged } from '@/utils'
import { UserError } from '@/utils/userError'
import type { Report } from './area'
import { noteChanged } from './changedHere'
import { imagesOf, type Photo, sendPhotos } from './photos'
import { type Effect, type PostRecord, type Queue, type QueuedRecord, sendAlone, sendQueue } from './queue'
import { assertSeen, type Happening } from './seen'
import { noReport } from './store'

/** What somebody did to a problem: a reply, an agreement, a return. */
export type TrackingStep = QueuedRecord & {
  pics?: Photo[] | null
  Content?: string | null
  /** Taken on the server's own record: the phone's copies stay as they are. */
  onLine?: boolean
  /** What its author had before him; this stays on the phone. */
  seen?: string
}

interface StepKind {
  action: EndpointKey
  /** The problem's status afterwards, where the step changes it. */
  status?: number
}

/** The steps of one kind of problem, from the queue of this phone to the copies of what the server knows. */
export interface TrackingPlan {
  queue: string
  /** Keeps the steps that the server turned down, with its reason. */
  refused: string
  tracking: { table: string; key: string; model: string; images: string; kind: string }
  /** `field` names it in a step, where that isn't its key. */
  problem: { table: string; key: string; field?: string }
  kinds: Record<number, StepKind>
  /** What the server knows by now of the problem to which a step is taken; null where that can't count for it any more. */
  happened: (problem: string, kind: number) => Promise<readonly Happening[] | null>
  /** The server wants the addresses in the record itself, too, and all of them whole. */
  namesPhotos?: boolean
  /** See `Queue`. */
  retries?: boolean
}

interface TrackingImage {
  FileUrl: string
}

const fieldOf = (row: object, field: string) => (row as Record<string, unknown>)[field]

const kindOf = ({ kinds, tracking }: TrackingPlan, step: object): StepKind | undefined =>
  kinds[Number(fieldOf(step, tracking.kind))]

const problemOf = ({ problem: { key, field = key } }: TrackingPlan, step: object) => fieldOf(step, field)

const labelOf = ({ Content }: TrackingStep) => Content || '跟踪记录'

const pathOf = (photo: Photo) => (typeof photo === 'string' ? photo : (photo.target ?? photo.source))

/** Lays the steps that still wait over what the server says, so that nobody is asked to answer a problem twice. */
export async function withWaitingSteps<Problem extends object>(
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

/** Gives the phone's copy of the problem the status that it has now: the server's, and then what still waits. */
async function showStatus(plan: TrackingPlan, step: object, transaction: Transaction, status?: number) {
  const { table, key } = plan.problem
  const [known] = await DBUtils.sql.select<{ Status: number; ServerStatus?: number }>(
    table,
    { [key]: problemOf(plan, step) },
    transaction,
  )
  if (!known) return
  const problem = { ...known, Status: status ?? known.ServerStatus ?? known.Status }
  await DBUtils.saveRecords(table, key, await withWaitingSteps(plan, [problem], transaction), transaction)
}

/** What stands on the phone as others will see it needs no download. */
export async function keepPictures(photos: readonly Photo[], files: readonly UploadedFile[]) {
  for (const [index, photo] of photos.entries()) {
    if (typeof photo !== 'string' && photo.foreground !== undefined) continue
    await NativeUtil.saveImageSource(pathOf(photo), files[index]!.Address, true).catch(logged('keepPictures'))
  }
}

interface Accepted {
  /** As the server gave it. */
  answer: unknown
  /** What the phone has to change now; a transaction without any work would never end. */
  effect?: Effect
}

/** What the server gets to know of a step. */
function modelOf(
  { namesPhotos }: TrackingPlan,
  step: TrackingStep,
  photos: readonly Photo[],
  files: readonly UploadedFile[],
) {
  const { saveLocalTime, ...fields } = { ...step, pics: photos.map(pathOf), seen: undefined }
  if (!namesPhotos) return { saveLocalTime, ...fields }
  return { ...fields, ...(files.length && { Pics: files.map(({ Address }) => Address).join() }) }
}

/** The record as the phone keeps it: with its pictures in the list, where the record itself doesn't name them. */
function copyOf({ namesPhotos, tracking }: TrackingPlan, answer: Record<string, unknown> | null) {
  const accepted = answer?.[tracking.model]
  if (!accepted || namesPhotos) return accepted
  const images = (answer[tracking.images] ?? []) as TrackingImage[]
  return { ...accepted, pics: images.length ? images.map(({ FileUrl }) => FileUrl) : null }
}

/** A step counts for what its author saw. What is only said counts in any case. */
export async function assertStepSeen(plan: TrackingPlan, step: object, seen?: string): Promise<void> {
  if (kindOf(plan, step)?.status === undefined) return
  await assertSeen(seen, () => plan.happened(String(problemOf(plan, step)), Number(fieldOf(step, plan.tracking.kind))))
}

async function sendStep(plan: TrackingPlan, step: TrackingStep, report: Report, post: PostRecord): Promise<Accepted> {
  const { tracking } = plan
  const kind = kindOf(plan, step)
  if (!kind) throw new UserError('未知的跟踪类型')
  const photos = step.pics ?? []
  const sent = await sendPhotos(photos, (percent) => report(percent / 2))
  report(50)
  const files = plan.namesPhotos ? sent.map((file) => ({ ...file, Address: fillSourceHost(file.Address) })) : sent
  if (!step.onLine) await keepPictures(photos, files)
  const images = imagesOf(files)
  // Uploading may have taken minutes.
  await assertStepSeen(plan, step, step.seen)
  const { PostContent } = await post<Record<string, unknown> | null>(kind.action, {
    [tracking.model]: modelOf(plan, step, photos, files),
    ...(images.length && { [tracking.images]: images }),
  })
  noteChanged(String(problemOf(plan, step)))
  report(100)
  const accepted = copyOf(plan, PostContent)
  async function effect(transaction: Transaction) {
    if (accepted) await DBUtils.saveRecords(tracking.table, tracking.key, accepted, transaction)
    if (kind!.status !== undefined) await showStatus(plan, step, transaction, kind!.status)
  }
  const changes = !step.onLine && (accepted || kind.status !== undefined)
  return { answer: PostContent, effect: changes ? effect : undefined }
}

/** Where steps wait, and what the phone takes back when one never arrives. */
export const stepQueue = (plan: TrackingPlan): Pick<Queue<QueuedRecord>, 'table' | 'refused' | 'takeBack'> => ({
  table: plan.queue,
  refused: plan.refused,
  takeBack: (step) => (transaction) => showStatus(plan, step, transaction),
})

/** Sends the steps that wait: all of them, or those that meet the condition. */
export const sendSteps = (plan: TrackingPlan, report: Report, waiting?: Record<string, unknown>): Promise<void> =>
  sendQueue<TrackingStep>(
    {
      ...stepQueue(plan),
      waiting,
      retries: plan.retries,
      label: labelOf,
      about: (step) => problemOf(plan, step),
      send: async (step, reportStep, post) => (await sendStep(plan, step, reportStep, post)).effect,
    },
    report,
  )

/** Keeps a step until the next synchronisation; the phone's copy of its problem shows the effect at once. */
export const queueStep = (plan: TrackingPlan, step: TrackingStep): Promise<void> =>
  within(undefined, async (transaction) => {
    await DBUtils.saveRecords(plan.queue, 'saveLocalTime', step, transaction)
    await showStatus(plan, step, transaction)
  })

/** Others don't know it, or never will. */
export type UnsentStep<Step> = Step & {
  /** Why the server turned it down; without it the step still waits. */
  refusal?: string
}

/** What the user did to a problem: refused steps first, then those that wait. */
export async function unsentSteps<Step extends TrackingStep>(plan: TrackingPlan, id: string) {
  const { key, field = key } = plan.problem
  const tables = [plan.refused, plan.queue]
  return (await Promise.all(tables.map((table) => DBUtils.sql.select<UnsentStep<Step>>(table, { [field]: id })))).flat()
}

/** Its text and photos are kept until its author wants them gone. */
export async function deleteRefused(plan: TrackingPlan, step: TrackingStep): Promise<void> {
  await DBUtils.sql.delete(plan.refused, { saveLocalTime: step.saveLocalTime })
  await releaseFilesOf(step)
}

/** Sends the steps of the same problem that wait: a new one must not overtake them. */
export async function sendEarlier(plan: TrackingPlan, step: object): Promise<void> {
  const { key, field = key } = plan.problem
  const sameProblem = { [field]: problemOf(plan, step) }
  if (!(await DBUtils.sql.select(plan.queue, sameProblem)).length) return
  await sendSteps(plan, noReport, sameProblem).catch(logged('sendEarlier'))
  if ((await DBUtils.sql.select(plan.queue, sameProblem)).length)
    throw new UserError('此前的跟踪记录尚未上传，请稍后再试')
}

/** Sends a step now, whatever waits; answers what the server says to it. */
export async function submitAtOnce(plan: TrackingPlan, step: TrackingStep, report: Report): Promise<unknown> {
  const { answer, effect } = await sendAlone(step, (post) => sendStep(plan, step, report, post))
  // The server has it; the phone's copies can catch up with the next synchronisation.
  if (effect) await within(undefined, effect).catch(logged('submitStep'))
  return answer
}

/** The same behind the earlier steps of its problem. */
export async function submitStep(plan: TrackingPlan, step: TrackingStep, report: Report): Promise<unknown> {
  await sendEarlier(plan, step)
  return submitAtOnce(plan, step, report)
}
