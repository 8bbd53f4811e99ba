import { pictureWithThumbnail } from '@/app/objectStorage'
import { serverAction } from '@/app/request/actions'
import { sendRecordExclusively } from '@/sync/queue'
import { sortedByCreateTime } from '@/utils'
import type { DisinfectionArea, DisinfectionRecord, NewDisinfection } from './records'
import { dayWithSlashes } from './stocks'

interface Answer {
  AreaList?: DisinfectionArea[] | null
  AntiepidemicAreaList?: DisinfectionRecord[] | null
}

const areasOf = serverAction<{ ProjectID: string; CheckDate: string }, Answer | null>(
  'GetAntiepidemicAreaResponsetModel',
)

/** Returns an empty list for an unreadable text, so that the record is shown without photos. */
function addressesIn(Appendix: string | null): string[] {
  try {
    const addresses: unknown = JSON.parse(Appendix || '[]')
    return Array.isArray(addresses) ? addresses.filter((address) => typeof address === 'string' && address !== '') : []
  } catch {
    return []
  }
}

const shown = (record: DisinfectionRecord) => ({
  ...record,
  ImgList: addressesIn(record.Appendix)
    .map(pictureWithThumbnail)
    .map(({ path, thumb: thumbnail }) => ({ path, thumbnail })),
})

/** The areas of a project, each with its disinfections on the given day, the oldest first. */
export async function readAreasWithDisinfections(ProjectID: string, day: string) {
  const answer = await areasOf({ ProjectID, CheckDate: dayWithSlashes(day) })
  const records = sortedByCreateTime(answer?.AntiepidemicAreaList ?? []).map(shown)
  return (answer?.AreaList ?? []).map((area) => ({
    ...area,
    list: records.filter(({ AreaID }) => AreaID === area.AreaID),
  }))
}
export type AreaWithDisinfections = Awaited<ReturnType<typeof readAreasWithDisinfections>>[number]

export const AntiepidemicAreaCreate = (record: NewDisinfection, saveLocalTime: string) =>
  sendRecordExclusively({ saveLocalTime }, (post) => post('AntiepidemicAreaCreate', record))
