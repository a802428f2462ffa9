/*
 * Gives members 2, 3 and 4 the same sample pay password.
 */
import { hashPasswordSync } from '../../base/passwords'
import { seed } from '../../base/seed'
import { payPasswords } from '../payPasswords'

let payPasswordHash = ''

/** Member 1 has no pay password yet. */
function samplePayPasswords() {
  // Hashed on the first call and then reused, because password hashing is deliberately slow.
  payPasswordHash ||= hashPasswordSync('135246')
  return [2, 3, 4].map(uid => ({ uid, hash: payPasswordHash }))
}

export const seeds = [
  seed(payPasswords, samplePayPasswords),
]
