import { signedInUser } from '@/app/permissions'
import type { StatusTable } from '@/config/enums'
import type { PhotoRecord } from '@/native/photos/records'
import type { HistoryEntry } from './HistoryList.vue'

interface SentStep {
  CreaterName?: string
  /** The address of the author's picture, for pages that show one. */
  head?: string
  CompanyLevelOrgName?: string
  CreateTime: string
  Content?: string | null
  imgs: readonly { thumb: string; FileUrl: string }[]
}

interface UnsentStep {
  saveLocalTime: string
  Content: string
  pics: PhotoRecord[]
  refusal?: string
}

/** How the steps of a kind of record are named. */
interface Names {
  key: string
  kind: string
  kinds: StatusTable
}

export interface StepEntry<Unsent> extends HistoryEntry {
  /** A step that the server turned down: its author may delete it. */
  refused?: Unsent
}

/** All that happened to a record, and then what its user has done and others don't know. */
export function historyOf<Sent extends SentStep, Unsent extends UnsentStep>(
  sent: readonly Sent[],
  unsent: readonly Unsent[],
  { key, kind, kinds }: Names,
): StepEntry<Unsent>[] {
  const valueOf = (step: object, field: string) => (step as Record<string, string | number>)[field]!
  const kindOf = (step: object) => kinds[Number(valueOf(step, kind))]
  return [
    ...sent.map((step) => ({
      id: valueOf(step, key),
      kind: kindOf(step),
      author: step.CreaterName,
      head: step.head,
      firm: step.CompanyLevelOrgName,
      time: step.CreateTime,
      text: step.Content,
      pictures: step.imgs.map(({ thumb, FileUrl }) => ({ thumbnail: thumb, path: FileUrl })),
    })),
    ...unsent.map((step) => ({
      id: step.saveLocalTime,
      kind: kindOf(step),
      author: signedInUser()?.UserName,
      text: step.Content,
      pictures: step.pics,
      ...(step.refusal === undefined
        ? { unsent: '等待上传，其他人还看不到' }
        : { unsent: `未被接受：${step.refusal}`, refused: step }),
    })),
  ]
}
