/** The member is waiting for "critical" requests; "prefetch" requests load ahead. */
export type ContactsLane = 'critical' | 'prefetch'

interface ContactsRequest<T, Owner> {
  /** Requests with the same key share one result while the first is queued or running. */
  key: string
  /**
   * Counts as critical if omitted, but only an explicit "critical" promotes a queued prefetch.
   */
  lane?: ContactsLane
  owner?: Owner
  run: () => Promise<T>
}

/**
 * Stays in `queue` until it ends or is cancelled, so that map holds running tasks as well as
 * waiting ones.
 */
export interface ContactsScheduledTask<Owner = unknown> {
  key: string
  lane: ContactsLane
  /** lets `cancel` select the tasks */
  owner: Owner | null
  run: () => Promise<unknown>
  /**
   * Rises with each new task. Promotion keeps it, so a prefetch that becomes critical goes ahead
   * of critical requests scheduled after it.
   */
  sequence: number
  status: 'queued' | 'running' | 'done'
  cancelled: boolean
  resolve: (result: unknown) => void
  reject: (error: unknown) => void
}

interface SchedulerOptions<Owner> {
  inflight?: Map<string, Promise<unknown>>
  queue?: Map<string, ContactsScheduledTask<Owner>>
  maxTotal?: number
  maxCritical?: number
  maxPrefetch?: number
}

export class ContactsRequestCancelledError extends Error {
  override readonly name = 'ContactsRequestCancelledError'
  readonly code = 'contacts_request_cancelled'
  readonly cancelled = true
  readonly retriable = false

  constructor() {
    super('contacts_request_cancelled')
  }
}

/**
 * Checks the flag instead of the class, since `run` may reject with another error that carries it,
 * such as the one from `cancelledRequest`.
 */
const isCancellation = (error: unknown) => (error as { cancelled?: boolean } | undefined)?.cancelled === true

/** A request queue with limits: by default one critical request and two prefetches run at a time. */
export class ContactsRequestScheduler<Owner = unknown> {
  private readonly inflight: Map<string, Promise<unknown>>
  private readonly queue: Map<string, ContactsScheduledTask<Owner>>
  private readonly limits: { total: number, critical: number, prefetch: number }
  /** includes cancelled tasks, so that two requests with the same key never run at the same time */
  private readonly running = new Set<ContactsScheduledTask<Owner>>()
  private sequence = 0
  private startedTotal = 0
  private completedTotal = 0
  private failedTotal = 0
  private maxActiveTotal = 0
  private prefetchPaused = false

  constructor({ inflight = new Map(), queue = new Map(), maxTotal, maxCritical, maxPrefetch }: SchedulerOptions<Owner> = {}) {
    this.inflight = inflight
    this.queue = queue
    // `||` makes 0 fall back to the default too. With the defaults, two running prefetches leave
    // one of the three places free for a critical request.
    this.limits = { total: maxTotal || 3, critical: maxCritical || 1, prefetch: maxPrefetch || 2 }
  }

  schedule<T>({ key, lane, owner, run }: ContactsRequest<T, Owner>): Promise<T> {
    if (!key || typeof run !== 'function')
      return Promise.reject(new TypeError('Contacts scheduler requires a key and run function.'))
    const known = this.inflight.get(key)
    if (known) {
      this.promote(key, lane, owner)
      return known as Promise<T>
    }
    const result = this.add(key, lane === 'prefetch' ? lane : 'critical', owner ?? null, run)
    this.drain()
    return result as Promise<T>
  }

  private promote(key: string, lane?: ContactsLane, owner?: Owner) {
    const task = this.queue.get(key)
    if (task?.status !== 'queued' || lane !== 'critical')
      return
    task.lane = lane
    // `cancel` can select by owner, so the task now follows the caller that waits for it.
    task.owner = owner ?? task.owner
    this.drain()
  }

  private add(key: string, lane: ContactsLane, owner: Owner | null, run: () => Promise<unknown>): Promise<unknown> {
    const result = new Promise<unknown>((resolve, reject) => {
      this.queue.set(key, { key, lane, owner, run, sequence: ++this.sequence, status: 'queued', cancelled: false, resolve, reject })
    })
    this.inflight.set(key, result)
    // After a cancellation the key may already belong to a newer request, whose entry must stay.
    const forget = () => {
      if (this.inflight.get(key) === result)
        this.inflight.delete(key)
    }
    // Registered before a caller can add its own handler, so a caller that schedules the key again
    // as soon as the result arrives gets a new request instead of the finished one.
    result.then(forget, forget)
    return result
  }

  /** Rejects queued tasks immediately and running tasks when they end. Returns the number of cancelled tasks. */
  cancel(shouldCancel: (task: ContactsScheduledTask<Owner>) => boolean = () => true): number {
    const cancelled = [...this.queue.values()].filter(task => shouldCancel(task))
    for (const task of cancelled) {
      task.cancelled = true
      // Forgetting the key at once lets `schedule` accept a new request for it. A running task
      // remains in `running` and keeps its place until its `run` ends.
      this.queue.delete(task.key)
      this.inflight.delete(task.key)
      if (task.status === 'queued') {
        task.status = 'done'
        task.reject(new ContactsRequestCancelledError())
      }
    }
    this.drain()
    return cancelled.length
  }

  /** While paused, no prefetch starts. Running ones continue. */
  setPrefetchPaused(isPaused: boolean) {
    this.prefetchPaused = isPaused
    this.drain()
  }

  snapshot() {
    const queued = (lane: ContactsLane) => [...this.queue.values()].filter(task => task.status === 'queued' && task.lane === lane).length
    return {
      active: this.activeTotal(),
      maxActive: this.maxActiveTotal,
      activeCritical: this.activeIn('critical'),
      activePrefetch: this.activeIn('prefetch'),
      started: this.startedTotal,
      completed: this.completedTotal,
      failed: this.failedTotal,
      queuedCritical: queued('critical'),
      queuedPrefetch: queued('prefetch'),
      inflight: this.inflight.size,
      prefetchPaused: this.prefetchPaused,
    }
  }

  private activeTotal(): number {
    return this.running.size
  }

  private activeIn(lane: ContactsLane): number {
    return [...this.running].filter(task => task.lane === lane).length
  }

  private drain() {
    // `start` adds the task to `running` before its first `await`, so each round sees updated
    // counts and the loop ends when nothing more fits.
    for (let task = this.nextTask(); task; task = this.nextTask())
      void this.start(task)
  }

  private nextTask(): ContactsScheduledTask<Owner> | undefined {
    // Filtering comes before the choice of lane, so a critical request that waits for its lane
    // doesn't hold up prefetches: while critical a runs, critical b waits and prefetch x can
    // start.
    const startable = [...this.queue.values()].filter(task => this.canStart(task)).sort((a, b) => a.sequence - b.sequence)
    return startable.find(({ lane }) => lane === 'critical') ?? startable[0]
  }

  private canStart({ key, lane, status }: ContactsScheduledTask<Owner>): boolean {
    // The last condition matters after a cancellation: the old task may still run, and its
    // successor with the same key waits for it even if a place is free.
    return status === 'queued'
      && this.activeTotal() < this.limits.total
      && this.activeIn(lane) < this.limits[lane]
      && !(lane === 'prefetch' && this.prefetchPaused)
      && [...this.running].every(other => other.key !== key)
  }

  private async start(task: ContactsScheduledTask<Owner>) {
    task.status = 'running'
    this.running.add(task)
    this.startedTotal++
    this.maxActiveTotal = Math.max(this.maxActiveTotal, this.activeTotal())
    try {
      // Let the caller of `schedule` continue first.
      await undefined
      // A task cancelled during the wait above never calls `run`, though it still counts as
      // started and completed.
      const result = task.cancelled ? undefined : await task.run()
      if (task.cancelled)
        throw new ContactsRequestCancelledError()
      task.resolve(result)
    }
    catch (error) {
      task.reject(error)
      if (!isCancellation(error))
        this.failedTotal++
    }
    this.running.delete(task)
    this.completedTotal++
    task.status = 'done'
    // If this task was cancelled while running, the key may now lead to its successor, which must
    // remain queued.
    if (this.queue.get(task.key) === task)
      this.queue.delete(task.key)
    // Has to follow the removal from `running`, or this task's place would still count as taken
    // and the next one wouldn't start.
    this.drain()
  }
}
