import { type Draft, readDrafts } from '@/services/drafts'
import { storedProjects } from '@/services/projects'
import { timeText } from '@/utils'

/** A draft with the texts and the picture of its card. */
export interface ListedDraft extends Draft {
  title: string
  picture: string
  name: string
  place: string
  time: string
  /** The project's name, or an empty text if it is unknown. */
  project: string
}

interface Site {
  ProID?: string
  ProjectID?: string
  ProName?: string
  ProjectName?: string
}

/** The time at which a draft was begun. Some drafts only have a day. */
const begunAt = (time?: string | number) =>
  timeText(time, typeof time === 'string' && !time.includes(':') ? 'yyyy-MM-dd' : 'yyyy-MM-dd hh:mm:ss')

export function toListedDraft(draft: Draft, projects: ReadonlyMap<unknown, string>): ListedDraft {
  const { picture = '', name = '', place = '', time, projectRecord } = draft.kind.card(draft.row)
  const { ProID, ProjectID, ProName, ProjectName }: Site = { ...draft.row, ...projectRecord }
  const project = ProName || ProjectName || projects.get(ProID ?? ProjectID) || ''
  return { ...draft, title: draft.kind.title, picture, name, place, time: begunAt(time), project }
}

export async function readListedDrafts(only?: string, asked?: Record<string, string>): Promise<ListedDraft[]> {
  const [drafts, projects] = await Promise.all([readDrafts(only, asked), storedProjects()])
  const names = new Map(projects.map(({ ProID, ProName }) => [ProID, ProName]))
  return drafts.map((draft) => toListedDraft(draft, names))
}
