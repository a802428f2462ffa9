import { coursesDue, relayNext } from '../assistant/relay'
import type { Server } from '../base/services'

/** Each course has its own transaction, so that an error in one doesn't stop the others. */
export function work({ data }: Server) {
  for (const id of coursesDue(data))
    data.afterCommit(() => void data.inBackground(`The relay of course ${id}`, () => relayNext(data, id)))
}
