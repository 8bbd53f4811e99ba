import type { Files } from '../types'

const TAKEN_WITHIN = 60_000

/** A browser offers the file as a download, which the system's gallery and other applications then find. */
export async function handOver(files: Files, path: string, name: string): Promise<boolean> {
  const content = await files.read(path)
  if (!content) return false
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), TAKEN_WITHIN)
  return true
}
