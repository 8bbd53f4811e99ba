import { type AccessHandle, openBeside } from './accessHandle'

/** As much as a log can add to its database before it is due to be settled. */
const RESERVED = 4 << 20
const STEP = 1 << 20

/**
 * Room that a full phone has for nothing but removing, which takes some before it gives any. Each database has its own: a
 * browser lets a log that outgrows its room take as much again, and the other one would find nothing.
 */
export class Reserve {
  private file: AccessHandle | null = null

  constructor(private readonly name: string) {}

  /** Takes as much as the phone still has. */
  async fill() {
    try {
      this.file ??= await openBeside(this.name)
      for (let size = this.file.getSize(); size < RESERVED; size += STEP)
        this.file.write(new Uint8Array(STEP), { at: size })
    } catch {
      /* There is no more. */
    }
  }

  /** The browser counts the room as taken until the file is closed. */
  give() {
    this.file?.truncate(0)
    this.close()
  }

  close() {
    this.file?.close()
    this.file = null
  }
}
