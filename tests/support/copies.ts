import { execFileSync } from 'node:child_process'
import { cpSync, existsSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Copies a prepared folder to `target`: a signed-in phone, named by its user's number, or the server's "data". Returns
 * false if the folder wasn't prepared.
 */
export function copyPreparedFolder(name: string, target: string): boolean {
  const shelf = process.env.SIGNED_IN_PHONES
  if (!shelf || !existsSync(join(shelf, name))) return false
  // Node's own function takes several times as long for these thousands of small files, but Windows has no other.
  if (process.platform === 'win32') cpSync(join(shelf, name), target, { recursive: true })
  else execFileSync('cp', ['-R', `${join(shelf, name)}/.`, target])
  return true
}

/** The folder in which sample servers share the pictures that one of them has drawn. */
export const sharedSamplesFolder = (shelf = process.env.SIGNED_IN_PHONES) => shelf && join(shelf, 'samples')
