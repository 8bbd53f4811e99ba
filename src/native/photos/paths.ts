import { shell } from '@shell'

/** What a page loads to show a file of the phone. */
export const transformUriToPlusLocal = (path: string): string => path && shell.media.addressOf(path)

/** The relative form, which records and tables keep. */
export const transformUriToPlusAbsolute = (path: string): string => path && shell.media.pathOf(path)

/** No two files share a name, so that an unfinished one never takes the place of a good one. */
export function uniqueName(): string {
  const [random] = crypto.getRandomValues(new Uint32Array(1))
  return `${Date.now()}_${random!.toString(36)}`
}
