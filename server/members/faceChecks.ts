import { Tickets } from '../base/tickets'

const VALID_MILLISECONDS = 10 * 60_000

/** Stands in for the company that compares faces: it knows who passed the check of which ticket. */
export class FaceChecks extends Tickets<{ uid: number, passed: boolean }> {
  constructor() {
    super(VALID_MILLISECONDS)
  }
}
