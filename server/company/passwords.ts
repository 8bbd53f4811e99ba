import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

const keyLength = 32

export function hashPassword(password: string): string {
  const salt = randomBytes(16)
  return `${salt.toString('base64')}:${scryptSync(password, salt, keyLength).toString('base64')}`
}

export function matchesPasswordHash(password: string, hash: string): boolean {
  const [salt = '', key = ''] = hash.split(':').map((part) => Buffer.from(part, 'base64'))
  return timingSafeEqual(scryptSync(password, salt, keyLength), key as Buffer)
}
