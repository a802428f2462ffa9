import { shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { DiyCounters, DiyMember, DiyUserReply } from './qamDiy.dto'

/** The member's record in the web mall. It is requested if the page doesn't contain it. */
export function useMallMember(known?: DiyMember) {
  const member = shallowRef(known)
  if (!known)
    void ask(reply => member.value = reply.member)
  return member
}

/** The counters for badges. They are requested if the page doesn't contain them. */
export function useCounters(known: DiyCounters | undefined, isAsked = !known) {
  const total = shallowRef(known ?? {})
  if (isAsked)
    void ask(reply => total.value = reply.total)
  return total
}

async function ask(take: (reply: DiyUserReply) => void) {
  const reply = await shared()
  if (!core.isServerReply(reply) && (reply as DiyUserReply).pagediy.id > 0)
    take(reply as DiyUserReply)
}

interface PendingRequest {
  uid: number
  answer: Promise<DiyUserReply | ServerReply>
}

let running: PendingRequest | undefined

/** All blocks of a page are created together and share one request. */
function shared() {
  const { uid } = core.userinfo
  if (running?.uid !== uid) {
    const request: PendingRequest = {
      uid,
      answer: core.get<DiyUserReply | ServerReply>('mall/diy.user').finally(() => {
        if (running === request)
          running = undefined
      }),
    }
    running = request
  }
  return running.answer
}
