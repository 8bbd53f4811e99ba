import { pictureWithThumbnail } from '@/app/objectStorage'
import { sortedByCreateTime, distinct, formatDate, groupBy } from '@/utils'
import { attachedFiles } from './files'
import type { ConstructionEntry, StationCheckItem, StationFile } from './records'

/** A check item with the verdicts that users have given on it in one record. */
export type JudgedItem = (StationCheckItem | ConstructionEntry) & { entries: ConstructionEntry[] }

const itemOf = ({ SupervisorTypeCheckItemID }: StationCheckItem | ConstructionEntry) => SupervisorTypeCheckItemID

function fromServer(file: StationFile): StationFile {
  const picture = pictureWithThumbnail(file.FileUrl ?? '')
  return { ...file, ...picture, source: picture.path }
}

/** Adds the server's addresses to files without a copy on the phone, so that they can be shown. */
const withFiles = (entry: ConstructionEntry): ConstructionEntry => ({
  ...entry,
  ImgList: (entry.ImgList ?? []).map((file) => (file.FileUrl && !file.source ? fromServer(file) : file)),
})

/** Returns the check items, the oldest first, each with its verdicts. `entries` is empty for an item without any. */
export function itemsWithVerdicts(
  items: readonly StationCheckItem[],
  entries: readonly ConstructionEntry[],
): JudgedItem[] {
  const verdicts = groupBy(entries.map(withFiles), itemOf)
  return sortedByCreateTime(items).map((item) => ({ ...item, entries: verdicts.get(itemOf(item)) ?? [] }))
}

/** The check items on which a record of the server has verdicts, with these verdicts. */
export function itemsOfServerRecord(list: readonly ConstructionEntry[]): JudgedItem[] {
  const entries = list.map((entry) => ({ ...entry, ImgList: attachedFiles(entry).map(fromServer) }))
  const verdicts = groupBy(entries, itemOf)
  return sortedByCreateTime(distinct(entries, 'SupervisorTypeCheckItemID')).map((first) => ({
    ...first,
    entries: verdicts.get(itemOf(first))!,
  }))
}

/** Whether the item has passed in this user's own verdict; null if he has given none. */
export function verdictOf({ entries }: JudgedItem, CreaterID: string): boolean | null {
  const own = entries.find((entry) => entry.CreaterID === CreaterID)
  return own ? Boolean(own.IsComplete) : null
}

export interface Finding extends Pick<
  ConstructionEntry,
  'IsComplete' | 'ConstructionDescription' | 'SupervisorTypeID' | 'SupervisorTypeName'
> {
  ImgList: StationFile[]
}

export function addVerdict(item: JudgedItem, finding: Finding, { ID, UserName }: { ID: string; UserName: string }) {
  const { entries, ...fields } = item
  entries.push({
    ...fields,
    ...finding,
    CreaterID: ID,
    CreaterName: UserName,
    CreateTime: formatDate(new Date(), 'yyyy-MM-dd hh:mm:ss'),
  })
}

export function removeVerdict(item: JudgedItem, CreaterID: string) {
  item.entries = item.entries.filter((entry) => entry.CreaterID !== CreaterID)
}
