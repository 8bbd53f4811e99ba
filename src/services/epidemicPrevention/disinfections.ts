import { pictureAt } from '@/app/objectStorage'
import { action } from '@/app/request/actions'
import { sendAlone } from '@/sync/queue'
import { byTime } from '@/utils'
import type { DisinfectionArea, DisinfectionRecord, NewDisinfection } from './records'
import { slashDay } from './stocks'

interface Answer {
  AreaList?: DisinfectionArea[] | null
  AntiepidemicAreaList?: DisinfectionRecord[] | null
}

const areasOf = action<{ ProjectID: string; CheckDate: string }, Answer | null>('GetAntiepidemicAreaResponsetModel')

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
    .map(pictureAt)
    .map(({ path, thumb: thumbnail }) => ({ path, thumbnail })),
})

/** The areas of a project, each with its disinfections of that day, the oldest first. */
export async function disinfectedAreas(ProjectID: string, day: string) {
  const answer = await areasOf({ ProjectID, CheckDate: slashDay(day) })
  const records = byTime(answer?.AntiepidemicAreaList ?? []).map(shown)
  return (answer?.AreaList ?? []).map((area) => ({
    ...area,
    list: records.filter(({ AreaID }) => AreaID === area.AreaID),
  }))
}
export type ShownArea = Awaited<ReturnType<typeof disinfectedAreas>>[number]

export const AntiepidemicAreaCreate = (record: NewDisinfection, saveLocalTime: string) =>
  sendAlone({ saveLocalTime }, (post) => post('AntiepidemicAreaCreate', record))
