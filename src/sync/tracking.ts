import { post } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import type { Report } from './area'
import { type Photo, sendPhotos } from './photos'
import { type Queue, type QueuedRecord, sendQueue } from './queue'

/** What somebody did to a problem: a reply, an agreement, a return. */
export type TrackingStep = QueuedRecord & { pics?: Photo[] | null; Content?: string | null; [field: string]: unknown }

interface StepKind {
  action: EndpointKey
  /** The problem's status afterwards, where the step changes it. */
  status?: number
}

/** The steps of one kind of problem, from the queue of this phone to the copies of what the server knows. */
export interface TrackingPlan {
  queue: string
  tracking: { table: string; key: string; model: string; images: string; kind: string }
  problem: { table: string; key: string }
  kinds: Record<number, StepKind>
  /** The server wants the addresses in the record itself, too. */
  namesPhotos?: boolean
}

interface TrackingImage {
  FileUrl: string
}

const kindOf = ({ kinds, tracking }: TrackingPlan, step: Record<string, unknown>): StepKind | undefined =>
  kinds[Number(step[tracking.kind])]

async function sendStep(plan: TrackingPlan, step: TrackingStep, report: Report) {
  const { tracking, problem } = plan
  const kind = kindOf(plan, step)
  if (!kind) throw new Error('未知的跟踪类型')
  const files = await sendPhotos(step.pics ?? [], (percent) => report(percent * 0.9))
  const images = files.map(({ Address, FileType }, Number) => ({ FileUrl: Address, FileType, Number }))
  const model = plan.namesPhotos ? { ...step, Pics: files.map(({ Address }) => Address).join() } : step
  const { PostContent } = await post<Record<string, unknown>>(kind.action, {
    PostContent: { [tracking.model]: model, ...(images.length && { [tracking.images]: images }) },
  })
  const accepted = PostContent[tracking.model] as Record<string, unknown>
  const pics = ((PostContent[tracking.images] ?? []) as TrackingImage[]).map(({ FileUrl }) => FileUrl)
  return async (transaction: Parameters<typeof DBUtils.saveRecords>[3]) => {
    await DBUtils.saveRecords(tracking.table, tracking.key, { ...accepted, pics }, transaction)
    if (kind.status === undefined) return
    const key = { [problem.key]: step[problem.key] }
    const known = await DBUtils.sql.select(problem.table, key, transaction)
    if (known.length) await DBUtils.sql.update(problem.table, { Status: kind.status }, key, transaction)
  }
}

export function sendSteps(plan: TrackingPlan, report: Report): Promise<void> {
  const queue: Queue<TrackingStep> = {
    table: plan.queue,
    send: (step, reportStep) => sendStep(plan, step, reportStep),
    label: ({ Content }) => Content || '跟踪记录',
  }
  return sendQueue(queue, report)
}

/** Lays the steps that still wait over what the server says, so that nobody is asked to answer a problem twice. */
export async function withWaitingSteps<Problem extends object>(plan: TrackingPlan, problems: Problem[]) {
  const { key } = plan.problem
  const statuses = new Map<unknown, number>()
  for (const step of await DBUtils.sql.select<TrackingStep>(plan.queue)) {
    const status = kindOf(plan, step)?.status
    if (status !== undefined) statuses.set(step[key], status)
  }
  return problems.map((problem) => {
    const status = statuses.get((problem as Record<string, unknown>)[key])
    return status === undefined ? problem : { ...problem, Status: status }
  })
}
