import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const scryptAsync = promisify<string, Buffer, number, Buffer>(scrypt)

const saltedHash = (salt: Buffer, hash: Buffer) => `${salt.toString('hex')}:${hash.toString('hex')}`

/** Slow on purpose, but without blocking other requests. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return saltedHash(salt, await scryptAsync(password, salt, 32))
}

/** Blocks; for sample rows, which are written before the server listens. */
export function hashPasswordSync(password: string): string {
  const salt = randomBytes(16)
  return saltedHash(salt, scryptSync(password, salt, 32))
}

export async function isPassword(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':')
  // Members who signed in through another provider may have no password yet.
  return hash !== '' && timingSafeEqual(await scryptAsync(password, Buffer.from(salt, 'hex'), 32), Buffer.from(hash, 'hex'))
}
