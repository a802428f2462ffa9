import { ExpiringTokens } from '../base/expiringTokens'

/** milliseconds */
const LIFETIME = 5 * 60_000

/** Tokens that sign a member in once when the app opens with them in its address. */
export class SignInTokens extends ExpiringTokens<number> {
  constructor() {
    super(LIFETIME)
  }
}
