import { pictureWithThumbnail } from '@/app/objectStorage'
import { sortedByCreateTime, distinct, formatDate, groupBy } from '@/utils'
import { parseAttachedStationFiles } from './files'
import type { ConstructionEntry, StationCheckItem, StationFile } from './records'

/** A check item with the verdicts that users have given on it in one record. */
export type CheckItemWithVerdicts = (StationCheckItem | ConstructionEntry) & { entries: ConstructionEntry[] }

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
export function checkItemsWithVerdicts(
  items: readonly StationCheckItem[],
  entries: readonly ConstructionEntry[],
): CheckItemWithVerdicts[] {
  const verdicts = groupBy(entries.map(withFiles), itemOf)
  return sortedByCreateTime(items).map((item) => ({ ...item, entries: verdicts.get(itemOf(item)) ?? [] }))
}

/** Returns the check items that were judged in a record from the server, with their verdicts. */
export function checkItemsOfServerRecord(list: readonly ConstructionEntry[]): CheckItemWithVerdicts[] {
  const entries = list.map((entry) => ({ ...entry, ImgList: parseAttachedStationFiles(entry).map(fromServer) }))
  const verdicts = groupBy(entries, itemOf)
  return sortedByCreateTime(distinct(entries, 'SupervisorTypeCheckItemID')).map((first) => ({
    ...first,
    entries: verdicts.get(itemOf(first))!,
  }))
}

/** Whether the item has passed in this user's own verdict; null if he has given none. */
export function verdictOfUser({ entries }: CheckItemWithVerdicts, CreaterID: string): boolean | null {
  const own = entries.find((entry) => entry.CreaterID === CreaterID)
  return own ? Boolean(own.IsComplete) : null
}

export interface VerdictInput extends Pick<
  ConstructionEntry,
  'IsComplete' | 'ConstructionDescription' | 'SupervisorTypeID' | 'SupervisorTypeName'
> {
  ImgList: StationFile[]
}

export function addCheckItemVerdict(
  item: CheckItemWithVerdicts,
  finding: VerdictInput,
  { ID, UserName }: { ID: string; UserName: string },
) {
  const { entries, ...fields } = item
  entries.push({
    ...fields,
    ...finding,
    CreaterID: ID,
    CreaterName: UserName,
    CreateTime: formatDate(new Date(), 'yyyy-MM-dd hh:mm:ss'),
  })
}

export function removeCheckItemVerdict(item: CheckItemWithVerdicts, CreaterID: string) {
  item.entries = item.entries.filter((entry) => entry.CreaterID !== CreaterID)
}
