import { isOffline } from '@/app/online'
import { refusalOf } from '@/app/request'

/** In ms. Where the network is too weak for an answer, the phone's own copy is better than none. */
const PATIENCE = 4000
/** What the server has answered before is newer than the copy, also after a step of the user's own. */
const PATIENCE_WITH_ANSWER = 20_000

/** Where a record is found. */
export interface Sources<Data extends object> {
  ask(): Promise<Data>
  /** The copy on the phone, where there is one. */
  stored(): Promise<Data | null>
  /** What the page has shown so far, with what its user has done since then. */
  continued(shown: Data): Promise<Data>
}

/** `isAnswered`: by the server; otherwise it is the phone's copy. */
export type Found<Data extends object> = Data & { isAnswered: boolean }

const patience = (time: number) => new Promise<null>((resolve) => setTimeout(() => resolve(null), time))

/** Null when the server can't be reached. */
async function askServer<Data extends object>({ ask }: Sources<Data>): Promise<Found<Data> | null> {
  if (isOffline()) return null
  try {
    return { ...(await ask()), isAnswered: true }
  } catch (error) {
    if (refusalOf(error)) throw error
    return null
  }
}

/** The server's record, or the phone's own when no answer comes in time; `late` gets one that comes after all. */
async function find<Data extends object>(
  sources: Sources<Data>,
  late: (record: Found<Data>) => void,
  shown?: Found<Data>,
): Promise<Found<Data>> {
  const asking = askServer(sources)
  const answer = await Promise.race([asking, patience(shown?.isAnswered ? PATIENCE_WITH_ANSWER : PATIENCE)])
  if (answer) return answer
  const own = (await sources.stored()) ?? (shown && isOffline() ? await sources.continued(shown) : null)
  if (own) {
    void asking.then(
      (record) => {
        if (record) late(record)
      },
      () => undefined,
    )
    return { ...own, isAnswered: false }
  }
  const record = await asking
  if (!record) throw new Error('no answer, and no copy on the phone')
  return record
}

/** Loads a record; a server that was slow is heard all the same, and a lost network takes nothing out of sight. */
export function recordLoader<Data extends object>(sources: Sources<Data>, reload: () => void) {
  let late: Found<Data> | null = null
  let shown: Found<Data> | undefined
  let newest = 0

  return async (): Promise<Found<Data>> => {
    const turn = ++newest
    shown =
      late ??
      (await find(
        sources,
        (answer) => {
          if (turn !== newest) return
          late = answer
          reload()
        },
        shown,
      ))
    late = null
    return shown
  }
}
