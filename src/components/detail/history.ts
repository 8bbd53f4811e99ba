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

/** `key` and `kind` name the fields with a step's id and kind. `kinds` has the text and colour of each kind. */
interface Names {
  key: string
  kind: string
  kinds: StatusTable
}

export interface HistoryStepEntry<Unsent> extends HistoryEntry {
  /** The step, if the server has refused it: its author may delete it. */
  refused?: Unsent
}

/** Returns the history of a record: the steps known to the server, then the user's own unsent steps. */
export function buildRecordHistory<Sent extends SentStep, Unsent extends UnsentStep>(
  sent: readonly Sent[],
  unsent: readonly Unsent[],
  { key, kind, kinds }: Names,
): HistoryStepEntry<Unsent>[] {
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
        : { unsent: `提交失败：${step.refusal}`, refused: step }),
    })),
  ]
}
