import { shell } from '@shell'

/** Reloads the whole page, since a browser may not load a script again once that has failed. */
export function reloadPage() {
  const own = shell.views.current()
  own.load(own.address)
}
