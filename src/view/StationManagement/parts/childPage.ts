import { watch } from 'vue'
import { answerTo } from '@/components/chooser'
import { useLeaving } from '@/components/leaving'
import { useQuery } from '@/router/query'
import type { StationCheckAnswer } from '@/services/stationManagement'

/** Going back answers nothing: whoever has entered something is asked before it goes. */
export function useEntryGuard(contents: () => unknown) {
  let begun: string | undefined
  const text = () => JSON.stringify(contents())
  watch(() => contents() !== undefined, (isThere) => { if (isThere) begun ??= text() }, { immediate: true })
  useLeaving({ hasWork: () => begun !== undefined && text() !== begun })
}

/** What the pages have in common that a record opens: they read what it leaves for them, and hand it back. */
export function useChildPage() {
  const { SupervisorTypeID, SupervisorTypeName, callEvent, path, missionStatus, ID } = useQuery({
    SupervisorTypeID: 'text', SupervisorTypeName: 'text', callEvent: 'text', path: 'text', missionStatus: 'text', ID: 'text',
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
