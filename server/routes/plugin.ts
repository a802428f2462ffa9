import { FACE_FEE } from '../members/identities'
import type { Routes } from '../routing'

export const routes: Routes = {
  /** The price of the face check, in yuan. */
  'plugin/authentication/config': () => ({ fee: FACE_FEE / 100, fee_text: '' }),
}
