/** Where the pool keeps the files of the databases. */
export const DIRECTORY = '.database'

/** A file that a worker writes without waiting. */
export interface AccessHandle {
  getSize(): number
  write(content: Uint8Array, options?: object): number
  truncate(size: number): void
  close(): void
}

/** A file of our own beside those of the pool. */
export async function openBeside(name: string): Promise<AccessHandle> {
  const directory = await (await navigator.storage.getDirectory()).getDirectoryHandle(DIRECTORY)
  const file = await directory.getFileHandle(name, { create: true })
  return (file as unknown as { createSyncAccessHandle(): Promise<AccessHandle> }).createSyncAccessHandle()
}
