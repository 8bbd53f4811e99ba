import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** A list from which the document was opened follows its approval, too. */
export function useRelay() {
  const { parent } = useQuery({ parent: 'text' })
  const tell = () => {
    if (parent) NativeUtil.triggerIn(parent, EventUtil.ENUMS.REFRESH_LIST)
  }
  useEvent(EventUtil.ENUMS.REFRESH_LIST, tell)
}
