import { Tickets } from '../base/tickets'

const VALID_MILLISECONDS = 3 * 60_000

/** Computers that wait for a phone to sign them in. */
export class Computers {
  /** The codes on their screens, and who has confirmed. */
  private readonly codes = new Tickets<{ uid: number }>(VALID_MILLISECONDS)
  /** What a phone that read a code may confirm, once. */
  private readonly questions = new Tickets<{ code: string, uid: number }>(VALID_MILLISECONDS)

  show = () => this.codes.issue({ uid: 0 })

  /** Undefined once the code has run out. */
  confirmedBy = (code: string) => this.codes.look(code)?.uid

  /** The hash for the member's answer; undefined for a code that waits for nobody. */
  ask(code: string, uid: number): string | undefined {
    return this.confirmedBy(code) === 0 ? this.questions.issue({ code, uid }) : undefined
  }

  /** True when this member was asked and the computer still waits. */
  confirm(hash: string, uid: number): boolean {
    const question = this.questions.spend(hash)
    const login = question && this.codes.look(question.code)
    if (question?.uid !== uid || login?.uid !== 0)
      return false
    login.uid = uid
    return true
  }
}
