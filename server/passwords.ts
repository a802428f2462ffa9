/*
 * Hashes passwords with scrypt and a random salt, keeping both in one string as hex, and checks a
 * password by deriving the hash again.
 */
import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const derive = promisify<string, Buffer, number, Buffer>(scrypt)

export function hashPassword(password: string): string {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${scryptSync(password, salt, 32).toString('hex')}`
}

export async function isPassword(password: string, stored: string): Promise<boolean> {
  const [salt = '', hash = ''] = stored.split(':')
  // Who came through another provider may have no password yet.
  if (!hash)
    return false
  // The length 32 must match hashPassword, because timingSafeEqual throws on buffers of different
  // lengths.
  return timingSafeEqual(await derive(password, Buffer.from(salt, 'hex'), 32), Buffer.from(hash, 'hex'))
}
