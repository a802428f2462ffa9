export interface SocketEvent {
  type: string
  [field: string]: unknown
}

export interface WaitingEvent {
  id: number
  event: SocketEvent
  /** milliseconds */
  at: number
}

/** One open socket of a member. */
export interface Connection {
  uid: number
  /** the session it belongs to */
  session: string
  /** without an id, nobody waits for the receipt */
  send: (event: SocketEvent, id?: number) => void
  close: () => void
}

const KEPT_EVENTS = 200
const KEPT_MILLISECONDS = 10 * 60_000

/**
 * Events on their way to the members. Each one waits until a socket confirms it, so that a phone that lost its
 * network without a word gets it after the next handshake.
 */
export class Outbox {
  readonly connections = new Set<Connection>()
  private readonly waiting: Record<number, WaitingEvent[]>
  /** Grows over restarts too: phones take a lower id for a message that they have. */
  private lastId = Date.now()

  constructor(waiting: Record<number, WaitingEvent[]>) {
    this.waiting = waiting
  }

  push(uid: number, event: SocketEvent) {
    const entry = { id: ++this.lastId, event, at: Date.now() }
    this.waiting[uid] = [...this.fresh(uid), entry].slice(-KEPT_EVENTS)
    for (const connection of this.of(uid))
      connection.send(event, entry.id)
  }

  signal(uid: number, event: SocketEvent) {
    for (const connection of this.of(uid))
      connection.send(event)
  }

  /** The handshake is done: what waited goes out. */
  open(connection: Connection) {
    this.connections.add(connection)
    for (const { event, id } of this.fresh(connection.uid))
      connection.send(event, id)
  }

  /** A socket delivers in order, so one receipt covers everything before it. */
  received(uid: number, id: number) {
    this.keep(uid, this.fresh(uid).filter(entry => entry.id > id))
  }

  forget(uid: number) {
    this.keep(uid, [])
  }

  isOnline(uid: number) {
    return this.of(uid).length > 0
  }

  /** Closes the sockets of a session that has ended, with a last word to a phone that doesn't know it yet. */
  endSession(session: string, farewell?: SocketEvent) {
    for (const connection of [...this.connections].filter(connection => connection.session === session)) {
      this.connections.delete(connection)
      if (farewell)
        connection.send(farewell)
      connection.close()
    }
  }

  /** Its contents are saved with the data; sockets don't outlive the process. */
  toJSON() {
    return undefined
  }

  private of(uid: number) {
    return [...this.connections].filter(connection => connection.uid === uid)
  }

  private fresh(uid: number) {
    const since = Date.now() - KEPT_MILLISECONDS
    return (this.waiting[uid] ?? []).filter(entry => entry.at > since)
  }

  private keep(uid: number, entries: WaitingEvent[]) {
    if (entries.length)
      this.waiting[uid] = entries
    else
      delete this.waiting[uid]
  }
}
