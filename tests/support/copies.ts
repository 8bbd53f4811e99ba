import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'

/** Copies a phone, by its user's number, or the company's "data" from the shelf; false where there is none. */
export function copyOf(name: string, target: string): boolean {
  const shelf = process.env.SIGNED_IN_PHONES
  if (!shelf || !existsSync(join(shelf, name))) return false
  // Thousands of small files: Node's own copying takes several times as long.
  execFileSync('cp', ['-R', `${join(shelf, name)}/.`, target])
  return true
}

/** What one sample server has drawn, the others need not draw again. */
export const samplesOf = (shelf = process.env.SIGNED_IN_PHONES) => shelf && join(shelf, 'samples')
