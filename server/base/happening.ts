import type { Data } from './database'

type Listener<Payload> = (data: Data, payload: Payload) => void

let isActing = false

/**
 * Something that others act on by themselves. They do so once it is safe, each in a step of their own: what fails there
 * takes nothing back here.
 */
export class Happening<Payload> {
  private readonly listeners: Listener<Payload>[] = []
  private readonly byPeople: boolean

  /** With `byPeople`, what is done by itself goes unheard, so that no two of them go on for ever. */
  constructor({ byPeople = false } = {}) {
    this.byPeople = byPeople
  }

  on(listener: Listener<Payload>) {
    this.listeners.push(listener)
  }

  tell(data: Data, payload: Payload) {
    if (this.byPeople && isActing)
      return
    data.afterCommit(() => this.listeners.forEach(listener => act(() => data.transaction(() => listener(data, payload)))))
  }
}

/** For what happens without anybody doing it, such as something that was planned. */
export function byItself<Result>(work: () => Result): Result {
  const before = isActing
  isActing = true
  try {
    return work()
  }
  finally {
    isActing = before
  }
}

function act(work: () => void) {
  try {
    byItself(work)
  }
  catch (error) {
    console.warn('Nothing came of what follows by itself:', error)
  }
}
