export type Payload = Record<string, unknown>

/**
 * Stands in for the phones' push service. A notification's payload is queued until the phone opens its stream, as
 * tapping a notification would open the app.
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

  /** Delivers queued and new payloads to `phone`. Returns a function that closes the stream. */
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
