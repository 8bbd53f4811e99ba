/** A failure that a test orders. If it only names a delay, the response comes late, but is correct. */
export interface TestFault {
  /**
   * The end of an action's address, e.g. "Account/CheckLogin". Without it, the fault applies to all actions and files.
   */
  action?: string
  /** Number of matching requests that pass before the first failure. */
  skip?: number
  /** Number of requests that fail. Without it, all fail until `clear()`. */
  times?: number
  /** Time to wait before the action, in ms; with `after`, before its response. */
  delay?: number
  /** The action waits for this promise; with `after`, only its response does. */
  until?: Promise<unknown>
  /** Performs the action first, and lets only its response fail. */
  after?: boolean
  /** Closes the connection without a response. */
  cut?: boolean
  /** Sends this HTTP status, without content. */
  status?: number
  /** Sends a response with this `State`, and with `msg` as its `Msg`. */
  state?: number
  msg?: string
}

export class TestFaults {
  /** Closes every connection at once, as if the server were switched off. */
  vanished = false
  private faults: TestFault[] = []

  add(fault: TestFault): void {
    this.faults.push({ ...fault })
  }

  clear(): void {
    this.vanished = false
    this.faults = []
  }

  /** Returns the fault that the request at this address must meet, and counts down its `skip` or `times`. */
  take(path: string): TestFault | undefined {
    const fault = this.faults.find(({ action }) => !action || path.endsWith('/' + action))
    if (fault?.skip) {
      fault.skip--
      return undefined
    }
    if (fault?.times !== undefined && --fault.times <= 0) this.faults.splice(this.faults.indexOf(fault), 1)
    return fault
  }
}
