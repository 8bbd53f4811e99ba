const waiting: (() => void)[] = []
let ports: MessageChannel | undefined

function openChannel() {
  const channel = new MessageChannel()
  channel.port1.onmessage = () => waiting.shift()!()
  return channel
}

/**
 * Runs the work in a task of its own. Uses no timer, as browsers slow the timers of background pages. All calls share
 * one channel: thousands of channels would block the page when the browser removes them.
 */
export function runInNextTask(work: () => void) {
  waiting.push(work)
  ports ??= openChannel()
  ports.port2.postMessage(null)
}

export const waitForNextTask = () => new Promise<void>(runInNextTask)
