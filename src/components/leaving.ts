import { onScopeDispose } from 'vue'
import { EventUtil, type EventRecord } from '@/app/events'
import { NativeUI } from '@/native/ui'

const DROP = 1

interface Options {
  hasWork: () => boolean
  question: string
  /** While it is true the page stays. */
  busy?: () => boolean
}

/** A swipe from the edge is easily made: it asks before it costs the work. Answers how to leave. */
export function useLeaving({ hasWork, question, busy = () => false }: Options) {
  let isLeaving = false

  function leave() {
    isLeaving = true
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  async function ask() {
    if (await NativeUI.showDialog('提示', question, ['继续编辑', '放弃']) === DROP) leave()
  }

  function guard(event: EventRecord) {
    if (isLeaving || !(busy() || hasWork())) return
    event.preventDefault()
    if (!busy()) void ask()
  }
  EventUtil.on(EventUtil.ENUMS.BACK_BUTTON, guard)
  onScopeDispose(() => EventUtil.off(EventUtil.ENUMS.BACK_BUTTON, guard))
  return leave
}
