import { answerTo } from '@/components/chooser'
import { useQuery } from '@/router/query'
import type { StationCheckAnswer } from '@/services/stationManagement'

/** What the pages have in common that a record opens: they read what it leaves for them, and hand it back. */
export function useChildPage() {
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
    /** The record, where the server has it. */
    ID,
    isReadonly: Boolean(missionStatus || ID),
    opener: { path, callEvent },
    answer: <Row>(answer: StationCheckAnswer<Row>) => answerTo(path, callEvent, answer),
  }
}
