import { core } from '@/core'
import { kinds } from '@/core/chat'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/record'
import { isRecord, toInteger } from '@/core/values'
import { emit } from '@/platform/events'
import { plainTextToChatHtml } from '@/utils/chat/chatText'

interface Part {
  highmode: number
  message: string
  /** the line in the list of conversations */
  spct: string
}

export interface Broadcast {
  text: string
  /** where the server keeps the picture */
  picture?: string
}

/** One friend after the other, since the server sees a person writing. A friend counts as reached when everything arrived. */
export async function sendToAll(fuids: number[], { text, picture }: Broadcast, onProgress: (nth: number) => void) {
  const parts: Part[] = [
    ...text ? [{ highmode: kinds.plain, message: plainTextToChatHtml(text), spct: text }] : [],
    ...picture ? [{ highmode: kinds.image, message: picture, spct: '[图片]' }] : [],
  ]
  const sender = core.userinfo.uid
  let reached = 0
  for (const [index, cid] of fuids.entries()) {
    onProgress(index + 1)
    let isWhole = true
    for (const part of parts) {
      // Somebody else may have signed in while the network was away.
      if (core.userinfo.uid !== sender)
        throw new CallFailed('session')
      isWhole = await postOneToFriend(cid, part) && isWhole
    }
    reached += Number(isWhole)
  }
  return { reached, missed: fuids.length - reached }
}

async function postOneToFriend(cid: number, { highmode, message, spct }: Part): Promise<boolean> {
  try {
    const fixed = { dialogtype: 'normal', vid: 0, yuyintime: 0, at: '', exkey: '', quote: '', nospeak: 1 }
    const reply = await core.post<ServerReply>('dialog/postchat', { ...fixed, cid, highmode, message }, { quiet: true })
    if (toInteger(reply?.status) !== 1)
      return false
    const sent = isRecord(reply.message) ? reply.message : {}
    emit('DialogPost', { cid, type: 'normal', spct, avatar: String(sent.dialogcover ?? ''), title: String(sent.dialogname ?? '') })
    return true
  }
  catch (error) {
    // After the session's end nobody may be written to in its name.
    if (!(error instanceof CallFailed) || error.reason === 'session')
      throw error
    return false
  }
}
