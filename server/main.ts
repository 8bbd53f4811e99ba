import { FolderInUse } from './store/lock'
import { sampleAccounts, samplePassword, startServer } from './start'

const { PORT = '8081', HOST, DATA, SITE, APPLICATION } = process.env

const server = await startServer({ port: Number(PORT), host: HOST, dataFolder: DATA, site: SITE }).catch(
  (error: unknown) => {
    if (!(error instanceof FolderInUse)) throw error
    console.error(error.message)
    process.exit(1)
  },
)
console.log(`Open ${APPLICATION ?? server.url}`)
console.log(`Sign in as ${sampleAccounts[0]?.mobile} with the password ${samplePassword}`)

let closing: Promise<void> | undefined
// Ctrl+C arrives twice, from the terminal and from npm. Without a handler the second signal would end the process before
// it has unlocked the data folder.
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => {
    closing ??= server.close().then(() => process.exit(0))
  })
}
