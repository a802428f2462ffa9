/** "critical" is what the member waits for, "prefetch" what they may want next. */
type Lane = 'critical' | 'prefetch'

interface Request<T> {
  /** Who asks for the same while it waits or runs gets the same answer. */
  key: string
  lane: Lane
  run: (signal: AbortSignal) => Promise<T>
}

interface Task {
  key: string
  lane: Lane
  answer: Promise<unknown>
  start: () => void
  isRunning: boolean
  stopped: AbortController
}

const mostAtOnce = { critical: 1, prefetch: 2 }

/** A request that nobody wanted any more. */
export class ContactsRequestCancelledError extends Error {
  override readonly name = 'ContactsRequestCancelledError'
}

/** Decides when requests start: urgent ones one after the other, and beside them a few that look ahead. */
export class ContactsRequestScheduler {
  /** oldest first */
  private tasks: Task[] = []

  schedule<T>({ key, lane, run }: Request<T>): Promise<T> {
    let task = this.tasks.find(task => task.key === key && !task.stopped.signal.aborted)
    if (!task) {
      task = this.queue(key, lane, run)
      this.tasks.push(task)
    }
    else if (lane === 'critical' && !task.isRunning) {
      task.lane = lane
    }
    this.drain()
    return task.answer as Promise<T>
  }

  /** Their askers hear of it at once. */
  cancel(isUnwanted: (key: string) => boolean) {
    const unwanted = this.tasks.filter(({ key }) => isUnwanted(key))
    unwanted.forEach(({ stopped }) => stopped.abort())
    this.tasks = this.tasks.filter(task => task.isRunning || !unwanted.includes(task))
    this.drain()
  }

  private queue(key: string, lane: Lane, run: (signal: AbortSignal) => Promise<unknown>): Task {
    const stopped = new AbortController()
    const cancelled = new Promise<never>((_, reject) => {
      stopped.signal.addEventListener('abort', () => reject(new ContactsRequestCancelledError()))
    })
    let start = () => {}
    const turn = new Promise<void>((resolve) => {
      start = resolve
    })
    const outcome = turn.then(() => run(stopped.signal)).finally(() => {
      this.tasks = this.tasks.filter(other => other !== task)
      this.drain()
    })
    const task: Task = { key, lane, start, isRunning: false, stopped, answer: Promise.race([outcome, cancelled]) }
    return task
  }

  private drain() {
    for (const lane of ['critical', 'prefetch'] as const) {
      for (const task of this.tasks) {
        if (task.lane === lane && this.canStart(task)) {
          task.isRunning = true
          task.start()
        }
      }
    }
  }

  /** What was cancelled may still be on its way: the same is never asked for twice at once. */
  private canStart(task: Task): boolean {
    const running = this.tasks.filter(({ isRunning }) => isRunning)
    return !task.isRunning
      && running.every(({ key }) => key !== task.key)
      && running.filter(({ lane }) => lane === task.lane).length < mostAtOnce[task.lane]
  }
}
