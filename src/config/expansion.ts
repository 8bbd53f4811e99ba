import { shell } from '@shell'

/** Switches of whole features. */
export const Expansion = {
  AliOSS: { open: shell.settings.objectStorage !== false },
}
