import { shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { DiyCounters, DiyMember, DiyUserReply } from './qamDiy.dto'

/** The member as the web mall knows them: with the page, or asked for when the page doesn't tell. */
export function useMallMember(known?: DiyMember) {
  const member = shallowRef(known)
  if (!known)
    void ask(reply => member.value = reply.member)
  return member
}

/** What badges count; `known` came with the page. */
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

interface Question {
  uid: number
  answer: Promise<DiyUserReply | ServerReply>
}

let running: Question | undefined

/** A page draws its blocks together: one answer serves all of them. */
function shared() {
  const { uid } = core.userinfo
  if (running?.uid !== uid) {
    const question: Question = {
      uid,
      answer: core.get<DiyUserReply | ServerReply>('mall/diy.user').finally(() => {
        if (running === question)
          running = undefined
      }),
    }
    running = question
  }
  return running.answer
}
