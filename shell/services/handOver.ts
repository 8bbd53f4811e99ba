import type { Files } from '../types'

const TAKEN_WITHIN = 60_000

const MAX_NAME_LENGTH = 60
const NOT_IN_NAMES = /[\p{Cc}\p{Cf}\p{Cs}\\/:*?"<>|]|^\.+/gu

/** Makes a file name safe: it can't lead to another folder, hide the file, or display its letters in another order. */
export function safeFileName(name: string): string {
  const [, stem = '', ending = ''] = /^(.*?)(\.\w{1,10})?$/s.exec(name.replace(NOT_IN_NAMES, '_'))!
  return Array.from(stem).slice(0, MAX_NAME_LENGTH).join('') + ending
}

/**
 * Saves the file as a download, where the system's gallery and other applications find it. Returns false when it is
 * missing.
 */
export async function exportFile(files: Files, path: string, name: string): Promise<boolean> {
  const content = await files.read(path)
  if (!content) return false
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = safeFileName(name)
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), TAKEN_WITHIN)
  return true
}
