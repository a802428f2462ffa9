import type { Puzzle } from './puzzle'
import { drawPuzzle } from './puzzle'

const SOLVE_MILLISECONDS = 5 * 60_000
const PASSED_MILLISECONDS = 60 * 60_000
/** px of the picture by which a finger may miss */
const TOLERANCE = 10
const KEPT = 2000

interface Check {
  /** where the piece belongs; nothing once it has been put there */
  left?: number
  until: number
}

/** Who has shown to be human, by the key of the page that asks. */
export class SliderChecks {
  private readonly checks = new Map<string, Check>()

  ask(key: string): Omit<Puzzle, 'left'> {
    const { left, ...puzzle } = drawPuzzle()
    this.keep(key, { left, until: Date.now() + SOLVE_MILLISECONDS })
    return puzzle
  }

  /** One try a puzzle. */
  solve(key: string, left: number): boolean {
    const wanted = this.find(key)?.left
    this.checks.delete(key)
    if (wanted === undefined || Math.abs(wanted - left) > TOLERANCE)
      return false
    this.keep(key, { until: Date.now() + PASSED_MILLISECONDS })
    return true
  }

  hasPassed(key: string): boolean {
    const check = this.find(key)
    return check !== undefined && check.left === undefined
  }

  /** Where the piece of the latest puzzle belongs. */
  latest(): number | undefined {
    return [...this.checks.values()].at(-1)?.left
  }

  private find(key: string) {
    const check = this.checks.get(key)
    return check && check.until > Date.now() ? check : undefined
  }

  private keep(key: string, check: Check) {
    this.checks.delete(key)
    this.checks.set(key, check)
    const [oldest] = this.checks.keys()
    if (this.checks.size > KEPT && oldest !== undefined)
      this.checks.delete(oldest)
  }
}
