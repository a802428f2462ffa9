import { Tickets } from '../base/tickets'

const VALID_MILLISECONDS = 5 * 60_000

/** Members by the tokens that sign them in once, at the start of an app. */
export class HandOvers extends Tickets<number> {
  constructor() {
    super(VALID_MILLISECONDS)
  }
}
