import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'

/** Passes reload events on to the page that opened this one, so that its list stays up to date. */
export function useReloadForwarding() {
  const { parent } = useQuery({ parent: 'text' })
  const tell = () => {
    if (parent) NativeUtil.triggerIn(parent, EventUtil.ENUMS.REFRESH_LIST)
  }
  useEvent(EventUtil.ENUMS.REFRESH_LIST, tell)
}
