import { shell } from '@shell'

/** For another try: a browser doesn't ask again for a script that has failed, unless the whole page starts anew. */
export function startAnew() {
  const own = shell.views.current()
  own.load(own.address)
}
