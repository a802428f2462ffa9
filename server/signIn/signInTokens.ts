import { ExpiringTokens } from '../base/expiringTokens'

const LIFETIME = 5 * 60_000

/** Members by the tokens that sign them in once, at the start of an app. */
export class SignInTokens extends ExpiringTokens<number> {
  constructor() {
    super(LIFETIME)
  }
}
