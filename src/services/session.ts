import { shell } from '@shell'
import { getRequestObject } from '@/app/request'
import { REQUEST_URL } from '@/config/requestUrl'

/**
 * Tells the server that the user leaves; `PostContent` is the client id of the push service. Nobody waits for it: the
 * phone's login ends at once, and an expired one isn't renewed for this.
 */
export function LogOut(fields: { PostContent: string | null }) {
  shell.transfers.leave(REQUEST_URL.LogOut, JSON.stringify(getRequestObject(fields)))
}
