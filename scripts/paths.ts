import { realpathSync } from 'node:fs'
import { join } from 'node:path'
import { normalizePath } from 'vite'

const project = realpathSync.native(join(import.meta.dirname, '..'))

/**
 * Returns the path of a file of the project as Vite writes it on Windows, too: with slashes, and with the folder's name
 * as it is on the disk, even if the user has entered it in small letters.
 */
export const path = (relative: string) => normalizePath(join(project, relative))

export const alias = [
  { find: /^@shell$/, replacement: path('./shell/client.ts') },
  { find: /^@shell\//, replacement: path('./shell/') },
  { find: /^@\//, replacement: path('./src/') },
]
