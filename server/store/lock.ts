import { readFileSync, rmSync, writeFileSync } from 'node:fs'

export class FolderInUse extends Error {}

/**
 * Locks a data folder, since two servers would damage each other's files. Returns the function that unlocks it. Throws
 * `FolderInUse` while another server runs on the folder.
 */
export function lockFolder(path: string): () => void {
  const owner = ownerOf(path)
  if (owner && owner !== process.pid && isRunning(owner)) {
    throw new FolderInUse(`Process ${owner} is using this data. Stop it, or delete ${path} if that is another program.`)
  }
  writeFileSync(path, String(process.pid))
  return () => rmSync(path, { force: true })
}

function ownerOf(path: string): number {
  try {
    return Number(readFileSync(path, 'utf8'))
  } catch {
    return 0
  }
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}
