import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const scryptAsync = promisify<string, Buffer, number, Buffer>(scrypt)

const saltedHash = (salt: Buffer, hash: Buffer) => `${salt.toString('hex')}:${hash.toString('hex')}`

/** It takes its time on purpose, while others are served. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return saltedHash(salt, await scryptAsync(password, salt, 32))
}

/** For rows that are made before anybody is served. */
export function hashPasswordSync(password: string): string {
  const salt = randomBytes(16)
  return saltedHash(salt, scryptSync(password, salt, 32))
}

export async function isPassword(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':')
  // Who came through another provider may have no password yet.
  return hash !== '' && timingSafeEqual(await scryptAsync(password, Buffer.from(salt, 'hex'), 32), Buffer.from(hash, 'hex'))
}
