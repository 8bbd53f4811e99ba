/*
 * Describes one upload and two downloads for the synchronisation, each of which passes `report`
 * on. The upload has the lowest `order`, 8.5 against 17.5 and 37.5, and names `stationQueue` as
 * its queue; `pictures` tells which column of `t_supervisor_construction` holds pictures.
 */
import { SupervisorLogSynchronizeMyList, SupervisorTypeSyncList } from '@/services/stationManagement/copies'
import { stationQueue, uploadStations } from '@/services/stationManagement/upload'
import type { SyncArea } from '../area'

export default {
  steps: [
    {
      section: 'updata',
      order: 8.5,
      name: '上传旁站记录',
      isUncounted: true,
      queue: stationQueue,
      run: ({ report }) => uploadStations(report),
    },
    {
      section: 'business',
      order: 17.5,
      name: '同步旁站项',
      quick: true,
      isUncounted: true,
      run: ({ report }) => SupervisorTypeSyncList(report),
    },
    {
      section: 'procedure',
      order: 37.5,
      name: '同步旁站记录',
      quick: true,
      isUncounted: true,
      namesPictures: true,
      run: ({ report }) => SupervisorLogSynchronizeMyList(report),
    },
  ],
  pictures: { t_supervisor_construction: { columns: ['pictures'] } },
} satisfies SyncArea
