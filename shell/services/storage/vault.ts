/** Encrypts texts, so that they can't be read in a copy of the phone's files. The key never leaves the browser. */
export interface Vault {
  seal(text: string): Promise<Uint8Array>
  /** Null when the text was encrypted with a lost key, or is damaged. */
  open(sealed: Uint8Array): Promise<string | null>
}

const CIPHER = 'AES-GCM'
const VECTOR_LENGTH = 12
const STORE = 'keys'

export function createVaultKey(): Promise<CryptoKey> {
  return crypto.subtle.generateKey({ name: CIPHER, length: 256 }, false, ['encrypt', 'decrypt'])
}

export function createEncryptionVault(key: CryptoKey): Vault {
  return {
    async seal(text) {
      const iv = crypto.getRandomValues(new Uint8Array(VECTOR_LENGTH))
      const content = await crypto.subtle.encrypt({ name: CIPHER, iv }, key, new TextEncoder().encode(text))
      const sealed = new Uint8Array(VECTOR_LENGTH + content.byteLength)
      sealed.set(iv)
      sealed.set(new Uint8Array(content), VECTOR_LENGTH)
      return sealed
    },
    async open(sealed) {
      const iv = sealed.slice(0, VECTOR_LENGTH)
      try {
        const content = await crypto.subtle.decrypt({ name: CIPHER, iv }, key, sealed.slice(VECTOR_LENGTH))
        return new TextDecoder().decode(content)
      } catch {
        return null
      }
    },
  }
}

/** Null when the browser can't store a key, as in some private windows. */
export async function openEncryptionVault(): Promise<Vault | null> {
  try {
    const database = await openKeys()
    try {
      return createEncryptionVault((await readKey(database)) ?? (await addKey(database)))
    } finally {
      database.close()
    }
  } catch {
    return null
  }
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error ?? new Error('The key store gave no answer'))
  })
}

function openKeys(): Promise<IDBDatabase> {
  const request = indexedDB.open('vault', 1)
  request.onupgradeneeded = () => request.result.createObjectStore(STORE)
  return answerOf(request)
}

function readKey(database: IDBDatabase): Promise<CryptoKey | undefined> {
  return answerOf<CryptoKey | undefined>(database.transaction(STORE).objectStore(STORE).get(CIPHER))
}

async function addKey(database: IDBDatabase): Promise<CryptoKey> {
  const key = await createVaultKey()
  const transaction = database.transaction(STORE, 'readwrite', { durability: 'strict' })
  await new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error ?? new Error('The key could not be kept'))
    transaction.objectStore(STORE).put(key, CIPHER)
  })
  return key
}
