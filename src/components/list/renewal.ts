import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { isOffline } from '@/app/online'
import { onArrival } from '@/app/presentTime'
import { isBehind, type Loader } from './loader'

/**
 * Whoever takes out his phone after an hour, or comes back from a long work on another page, sees what others have done
 * meanwhile. Nothing changes under the hands of somebody who `isAtWork`, or has a dialog before him.
 */
export function useRenewal(loader: () => Pick<Loader<unknown>, 'renew'>, isAtWork: () => boolean = () => false) {
  const view = shell.views.current()
  const wants = () =>
    view.visible && !isBehind() && !isOffline() && !isAtWork() && !shell.views.all().some(({ layer }) => layer)
  const renew = () => {
    if (wants()) loader().renew?.(wants)
  }
  onArrival(renew)
  useEvent(EventUtil.ENUMS.NET_CHANGE, renew)
}
