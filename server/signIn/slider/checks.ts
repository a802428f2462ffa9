import type { Puzzle } from './puzzle'
import { Tickets } from '../../base/tickets'
import { drawPuzzle } from './puzzle'

const SOLVE_MILLISECONDS = 5 * 60_000
const PASSED_MILLISECONDS = 60 * 60_000
/** px of the picture by which a finger may miss */
const TOLERANCE = 10

/** Who has shown to be human, by the key of the page that asks. */
export class SliderChecks {
  private readonly puzzles = new Tickets<{ key: string, left: number }>(SOLVE_MILLISECONDS)
  private readonly passes = new Tickets<true>(PASSED_MILLISECONDS)
  private newest?: number

  async ask(key: string): Promise<Omit<Puzzle, 'left'> & { id: string }> {
    const { left, ...puzzle } = await drawPuzzle()
    this.newest = left
    return { id: this.puzzles.issue({ key, left }), ...puzzle }
  }

  /** One try a puzzle. */
  solve(id: string, key: string, left: number): boolean {
    const puzzle = this.puzzles.spend(id)
    const isRight = puzzle?.key === key && Math.abs(puzzle.left - left) <= TOLERANCE
    if (isRight)
      this.passes.issue(true, key)
    return isRight
  }

  /** A pass is good for one code. */
  spendPass(key: string): boolean {
    return this.passes.spend(key) ?? false
  }

  /** Where the piece of the latest puzzle belongs. */
  latest(): number | undefined {
    return this.newest
  }
}
