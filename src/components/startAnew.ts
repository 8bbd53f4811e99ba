import { shell } from '@shell'

/** Reloads the whole page. This is the only way to load a script again that has failed. */
export function reloadPage() {
  const own = shell.views.current()
  own.load(own.address)
}
