import { answerTo } from '@/components/chooser'
import { useLeaving } from '@/components/leaving'
import { useQuery } from '@/router/query'
import type { StationCheckAnswer } from '@/services/stationManagement'

/** What the pages have in common that a record opens: they read what it leaves for them, and hand it back. */
export function useChildPage() {
  const { SupervisorTypeID, SupervisorTypeName, callEvent, path, missionStatus, ID } = useQuery({
    SupervisorTypeID: 'text', SupervisorTypeName: 'text', callEvent: 'text', path: 'text', missionStatus: 'text', ID: 'text',
  })
  let hasNews = false
  useLeaving({ hasWork: () => hasNews })

  return {
    type: { SupervisorTypeID, SupervisorTypeName },
    /** The record, where the server has it. */
    ID,
    isReadonly: Boolean(missionStatus || ID),
    opener: { path, callEvent },
    /** The user has entered something that his record doesn't know yet: he doesn't go back without a question. */
    noteNews() { hasNews = true },
    answer<Row>(answer: StationCheckAnswer<Row>) {
      hasNews = false
      answerTo(path, callEvent, answer)
    },
  }
}
