import { onScopeDispose } from 'vue'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** A list from which the document was opened follows its approval, too. */
export function useRelay() {
  const { parent } = useQuery({ parent: 'text' })
  const tell = () => { if (parent) NativeUtil.triggerIn(parent, EventUtil.ENUMS.REFRESH_LIST) }
  EventUtil.on(EventUtil.ENUMS.REFRESH_LIST, tell)
  onScopeDispose(() => EventUtil.off(EventUtil.ENUMS.REFRESH_LIST, tell))
}
