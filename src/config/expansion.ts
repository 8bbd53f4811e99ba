import { shell } from '@shell'

/** Features that an installation can switch off. */
export const Expansion = {
  AliOSS: { open: shell.settings.objectStorage !== false },
}
