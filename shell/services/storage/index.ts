import { createDatabaseClient } from '../database/client'
import type { DatabaseHost } from '../database/host'
import { PersistentStore } from './persistentStore'
import { openEncryptionVault } from './vault'

/** Keys whose values are encrypted: the login, its renewal, and the credentials of the object storage. */
const SECRETS = ['UserToken', 'userENS', 'AliOSS']

/** Opens the storage that survives restarts. `onLoss` is called when a value couldn't be stored. */
export async function openStorage(host: DatabaseHost, onLoss: (error: unknown) => void): Promise<PersistentStore> {
  const { port1, port2 } = new MessageChannel()
  host.connect(port2, 'storage')
  return PersistentStore.load(createDatabaseClient(port1), {
    vault: await openEncryptionVault(),
    secrets: SECRETS,
    onLoss,
  })
}
