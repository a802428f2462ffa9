import { core } from '@/core'
import { isSending, newestId, sameId, storedId } from './rows'
import type { ConversationRecord } from './types'

/** Who has read what: told to the server, and heard from it. */
export function useReadReceipts(chat: ConversationRecord) {
  /** The member has the messages of this range before him. */
  function doSetReader(lastmid: number, firstmid = 0) {
    const { chatid, type, postApi } = chat
    if (lastmid)
      core.get(postApi.readMsg, { cid: chatid, dialogtype: type, lastmid, firstmid }, { quiet: true }).catch(() => {})
  }

  /** Somebody has read a message; a private peer has then read all that came before it, too. */
  function countReader(mid: number | string) {
    const { messages } = chat.data
    const id = Math.trunc(Number(mid)) || 0
    // The answer to a message just sent may come after the news that it was read.
    const row = messages.find(message => sameId(message.id, mid)) ?? (id > newestId(messages) ? messages.find(isSending) : undefined)
    if (chat.type === 'group') {
      if (row)
        row.isread += 1
      return
    }
    for (const message of messages) {
      if (message === row || (storedId(message) && storedId(message) <= id))
        message.isread = 1
    }
  }

  return { doSetReader, countReader }
}
