const waiting: (() => void)[] = []
let ports: MessageChannel | undefined

function openChannel() {
  const channel = new MessageChannel()
  channel.port1.onmessage = () => waiting.shift()!()
  return channel
}

/**
 * Does something as a task of its own. Not a timer: a browser slows those of a page in the background. One channel
 * serves for all: thousands that are used once hold up the page when the browser clears them away.
 */
export function afterThisTask(work: () => void) {
  waiting.push(work)
  ports ??= openChannel()
  ports.port2.postMessage(null)
}

export const nextTask = () => new Promise<void>(afterThisTask)
