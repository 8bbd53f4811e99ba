import { databaseClient } from '../database/client'
import type { DatabaseHost } from '../database/host'
import { PersistentStore } from './persistentStore'
import { openVault } from './vault'

/** What signs the user in: the login, its renewal, and the credentials of the object storage. */
const SECRETS = ['UserToken', 'userENS', 'AliOSS']

/** The phone's storage that survives restarts. */
export async function openStorage(host: DatabaseHost, onLoss: (error: unknown) => void): Promise<PersistentStore> {
  const { port1, port2 } = new MessageChannel()
  host.connect(port2, 'storage')
  return PersistentStore.load(databaseClient(port1), { vault: await openVault(), secrets: SECRETS, onLoss })
}
