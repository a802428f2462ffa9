import { ExpiringTokens } from '../base/expiringTokens'

const VALID_MILLISECONDS = 10 * 60_000

/** Stands in for the external face verification: each ticket stands for one check of a member. */
export class FaceChecks extends ExpiringTokens<{ uid: number, passed: boolean }> {
  constructor() {
    super(VALID_MILLISECONDS)
  }
}
