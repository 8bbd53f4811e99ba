import { FolderInUse } from './store/lock'
import { sampleAccounts, samplePassword, startServer } from './start'

const { PORT = '8081', HOST, DATA, SITE, APPLICATION } = process.env

const starting = startServer({ port: Number(PORT), host: HOST, dataFolder: DATA, site: SITE })
let closing: Promise<void> | undefined
// Ctrl+C arrives twice, from the terminal and from npm, and perhaps during the start. A signal without a handler would end
// the process before it has unlocked the data folder.
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => {
    closing ??= starting.then((server) => server.close()).finally(() => process.exit(0))
  })
}

const server = await starting.catch((error: unknown) => {
  if (!(error instanceof FolderInUse)) throw error
  console.error(error.message)
  process.exit(1)
})
console.log(`Open ${APPLICATION ?? server.url}`)
console.log(`Sign in as ${sampleAccounts[0]?.mobile} with the password ${samplePassword}`)
