export type Payload = Record<string, unknown>

/**
 * Stands in for the push service of phones. What a notification carries waits until the phone that it is for
 * opens its stream, as a tap on a notification opens the app.
 */
export class Notifications {
  private readonly waiting = new Map<string, Payload[]>()
  private readonly phones = new Map<string, (payload: Payload) => void>()

  send(clientid: string, payload: Payload) {
    const phone = this.phones.get(clientid)
    if (phone)
      phone(payload)
    else
      this.waiting.set(clientid, [...this.waiting.get(clientid) ?? [], payload])
  }

  /** Returns what ends the stream. */
  open(clientid: string, phone: (payload: Payload) => void): () => void {
    this.phones.set(clientid, phone)
    this.waiting.get(clientid)?.forEach(phone)
    this.waiting.delete(clientid)
    return () => {
      if (this.phones.get(clientid) === phone)
        this.phones.delete(clientid)
    }
  }
}
