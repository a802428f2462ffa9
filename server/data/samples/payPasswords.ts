import { hashPasswordSync } from '../../base/passwords'
import { seed } from '../../base/seed'
import { payPasswords } from '../payPasswords'

let payPassword = ''

/** Member 1 has yet to set one. */
function samplePayPasswords() {
  payPassword ||= hashPasswordSync('135246')
  return [2, 3, 4].map(uid => ({ uid, hash: payPassword }))
}

export const seeds = [
  seed(payPasswords, samplePayPasswords),
]
