import { watch } from 'vue'
import type { Json } from '@shell'
import { returnResultTo } from '@/components/chooser'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import type { StationCheckAnswer } from '@/services/stationManagement'

/**
 * For the pages with a record's checks, values or problems: reads their query. `answer` closes the page and passes its
 * result to the record's page.
 */
export function useStationChildPage() {
  const { SupervisorTypeID, SupervisorTypeName, callEvent, path, missionStatus, ID } = useQuery({
    SupervisorTypeID: 'text',
    SupervisorTypeName: 'text',
    callEvent: 'text',
    path: 'text',
    missionStatus: 'text',
    ID: 'text',
  })

  return {
    type: { SupervisorTypeID, SupervisorTypeName },
    /** The id of a record on the server; empty for a record on the phone. */
    ID,
    isReadonly: Boolean(missionStatus || ID),
    opener: { path, callEvent },
    /**
     * Passes the result to the record's page after each change: its draft then holds everything if the browser is
     * killed. `result` returns undefined until the page has loaded.
     */
    passChanges: (result: () => unknown) =>
      watch(result, (changed, before) => {
        if (before) NativeUtil.triggerIn(path, callEvent, changed as Json)
      }),
    answer: <Row>(answer: StationCheckAnswer<Row>) => returnResultTo(path, callEvent, answer),
  }
}
