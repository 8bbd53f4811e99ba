import { beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDatabase, type MemoryDatabase } from '../../../tests/support/memoryDatabase'
import { PersistentStore } from './persistentStore'
import { createVaultKey, createEncryptionVault } from './vault'

let database: MemoryDatabase

beforeEach(async () => {
  database = await memoryDatabase()
})

let losses = 0

const load = async (key?: CryptoKey) =>
  PersistentStore.load(database, {
    vault: key ? createEncryptionVault(key) : null,
    secrets: ['token'],
    onLoss: () => {
      losses++
    },
  })

it('returns the last written values after a restart', async () => {
  const store = await load()
  store.set('kept', '"1"')
  store.set('number', '0012')
  store.set('removed', '1')
  void store.flush()
  store.set('kept', '"2"')
  store.remove('removed')
  expect(store.get('kept')).toBe('"2"')
  await store.flush()
  const restarted = await load()
  expect(restarted.keys().map((key) => [key, restarted.get(key)])).toEqual([
    ['kept', '"2"'],
    ['number', '0012'],
  ])
  restarted.clear()
  await restarted.flush()
  expect((await load()).keys()).toEqual([])
})

it("setAll keeps the earlier values when the new ones can't be stored", async () => {
  const store = await load()
  await store.setAll({ user: 'A', token: 'a' })
  await database.run([{ sql: 'PRAGMA max_page_count = 3' }])
  await expect(store.setAll({ user: 'B', token: 'b'.repeat(100_000) })).rejects.toThrow('手机存储空间不足')
  expect([store.get('user'), store.get('token')]).toEqual(['A', 'a'])
  store.set('later', '1')
  await store.flush()
  const restarted = await load()
  expect([restarted.get('user'), restarted.get('token'), restarted.get('later')]).toEqual(['A', 'a', '1'])
})

it('a value that is too long for a full phone is reported, keeps no other out, and is stored once there is space', async () => {
  const store = await load()
  await database.run([{ sql: 'PRAGMA max_page_count = 3' }])
  losses = 0
  store.set('long', 'x'.repeat(100_000))
  store.set('short', '1')
  await expect(store.flush()).rejects.toThrow('手机存储空间不足')
  await store.setAll({ token: 'a' })
  expect([losses > 0, (await load()).keys()]).toEqual([true, ['short', 'token']])
  await database.run([{ sql: 'PRAGMA max_page_count = 1000' }])
  await store.flush()
  expect((await load()).keys()).toEqual(['long', 'short', 'token'])
})

describe('secret values', () => {
  it('can only be read with their key', async () => {
    const key = await createVaultKey()
    const store = await load(key)
    await store.setAll({ token: 'secret', other: 'plain' })
    const [entries] = await database.run([{ sql: "SELECT * FROM entries WHERE CAST(value AS TEXT) LIKE '%secret%'" }])
    expect(entries!.rows).toEqual([])
    expect((await load(key)).get('token')).toBe('secret')
    const withAnotherKey = await load(await createVaultKey())
    expect([withAnotherKey.get('token'), withAnotherKey.get('other')]).toEqual([null, 'plain'])
  })
  it('are the newest after a restart, even if an earlier value took longer to encrypt', async () => {
    const key = await createVaultKey()
    const store = await load(key)
    const encrypt = crypto.subtle.encrypt.bind(crypto.subtle)
    const encrypting = vi.spyOn(crypto.subtle, 'encrypt').mockImplementationOnce(async (...given) => {
      await new Promise((resolve) => setTimeout(resolve, 50))
      return encrypt(...given)
    })
    store.set('token', 'used up')
    await vi.waitUntil(() => encrypting.mock.calls.length)
    store.set('token', 'renewed')
    await store.flush()
    await new Promise((resolve) => setTimeout(resolve, 100))
    expect((await load(key)).get('token')).toBe('renewed')
  })
})
