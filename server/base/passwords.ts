import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'

const derive = promisify<string, Buffer, number, Buffer>(scrypt)

/** Who came through another provider may have no password yet. */
function parts(stored: string) {
  const [salt = '', hash = ''] = stored.split(':')
  return hash ? { salt: Buffer.from(salt, 'hex'), hash: Buffer.from(hash, 'hex') } : undefined
}

export function hashPassword(password: string): string {
  const salt = randomBytes(16)
  return `${salt.toString('hex')}:${scryptSync(password, salt, 32).toString('hex')}`
}

export async function isPassword(password: string, stored: string): Promise<boolean> {
  const known = parts(stored)
  return known !== undefined && timingSafeEqual(await derive(password, known.salt, 32), known.hash)
}

/** Within a transaction, where nothing may come between the question and what follows from it. */
export function isPasswordNow(password: string, stored: string): boolean {
  const known = parts(stored)
  return known !== undefined && timingSafeEqual(scryptSync(password, known.salt, 32), known.hash)
}
