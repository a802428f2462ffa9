import type { Server } from '../base/services'
import { coursesDue, relayNext } from '../assistant/relay'

/** Each course in a step of its own, so that one in trouble doesn't hold up the others. */
export function work({ data }: Server) {
  for (const id of coursesDue(data))
    data.afterCommit(() => void data.inBackground(`The relay of course ${id}`, () => relayNext(data, id)))
}
