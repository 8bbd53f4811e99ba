/** Trouble on request. What a fault doesn't name goes on as usual, so that a slow answer can still be a good one. */
export interface Fault {
  /** "Account/CheckLogin", or another end of an address; every action when absent. */
  action?: string
  /** How many requests it lets pass first. */
  skip?: number
  /** How many requests it meets; all until `clear()` when absent. */
  times?: number
  /** ms to wait first; with `after`, once the request is carried out. */
  delay?: number
  /** What it waits for first; with `after`, once the request is carried out. */
  until?: Promise<unknown>
  /** The request is carried out, and only its answer goes wrong. */
  after?: boolean
  /** Ends the connection without an answer. */
  cut?: boolean
  /** An HTTP status in place of an answer. */
  status?: number
  /** An answer with this `State` and `Msg`. */
  state?: number
  msg?: string
}

export class Faults {
  /** Every connection ends at once, as if the server were gone. */
  vanished = false
  private faults: Fault[] = []

  add(fault: Fault): void {
    this.faults.push({ ...fault })
  }

  clear(): void {
    this.vanished = false
    this.faults = []
  }

  /** The first fault that is meant for this address; that counts as one of its times. */
  take(path: string): Fault | undefined {
    const fault = this.faults.find(({ action }) => !action || path.endsWith('/' + action))
    if (fault?.skip) {
      fault.skip--
      return undefined
    }
    if (fault?.times !== undefined && --fault.times <= 0) this.faults.splice(this.faults.indexOf(fault), 1)
    return fault
  }
}
