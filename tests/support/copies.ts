import { cpSync, existsSync } from 'node:fs'
import { join } from 'node:path'

/** Copies a phone, by its user's number, or the company's "data" from the shelf; false where there is none. */
export function copyOf(name: string, target: string): boolean {
  const shelf = process.env.SIGNED_IN_PHONES
  if (!shelf || !existsSync(join(shelf, name))) return false
  // A running browser or server marks its folder.
  cpSync(join(shelf, name), target, { recursive: true, filter: (path) => !/\/(Singleton\w+|lock)$/.test(path) })
  return true
}
