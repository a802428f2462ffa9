import { proxyRefs, reactive, ref } from 'vue'
import { core } from '@/core'
import { conversationKey } from '@/shared/chat'
import { positiveInteger } from '@/shared/positiveInteger'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { onUnload } from '@/platform/pages'
import { postIntoChat } from '@/utils/chat/postIntoChat'
import { postOnce } from '@/utils/requests/postOnce'
import { runPool } from '../runPool'
import { useFinish } from '@/composables/useFinish'
import { useProgressMask } from '@/composables/useProgressMask'
import { replyOf } from '../forwarding/forwardRunners'
import { announcePost } from '../index/conversation/previews'
import type { Target, Targets } from './useTargets'

interface Shared {
  mid: number
  /** what the conversation list shows of it */
  spct: string
  /** it was prepared for this page only */
  isOwn: boolean
}

/** One message that goes out with every tap on a conversation, or to all friends at once. */
export function useSingleShare(targets: Targets) {
  let message: Shared = { mid: 0, spct: '', isOwn: false }
  const massSendsLeft = ref(0)
  /** by conversation; true once it has arrived */
  const shared = reactive(new Map<string, boolean>())
  const masked = useProgressMask()
  const finish = useFinish()
  const running: Promise<unknown>[] = []

  const isShared = (target: Target) => shared.has(conversationKey(target))

  async function start(given: Shared) {
    message = given
    massSendsLeft.value = positiveInteger(await core.get('dialog/checkDailyMassSendingLimit', {}, { quiet: true }))
  }

  /** Gives the answer to a message that has arrived. */
  async function send(target: Target, post: () => Promise<ServerReply | undefined>): Promise<ServerReply | undefined> {
    const key = conversationKey(target)
    shared.set(key, false)
    let reply: ServerReply | undefined
    try {
      const sending = post()
      running.push(sending)
      reply = await sending
    }
    finally {
      if (core.isSuccess(reply))
        shared.set(key, true)
      else
        shared.delete(key)
    }
    return reply
  }

  async function doShare(target: Target) {
    if (!isShared(target)) {
      const { cid, type } = target
      const reply = await send(target, () => postIntoChat(target, 'dialog/share', { mid: message.mid, cid, type }))
      if (core.isSuccess(reply))
        announcePost(target, message.spct)
      else
        core.report(reply)
    }
    if (shared.get(conversationKey(target)))
      core.toast('分享成功', undefined, 'success')
  }

  async function shareWithFriend(target: Target): Promise<boolean> {
    const { cid } = target
    const reply = await send(target, () => replyOf(postOnce('dialog/share', { mid: message.mid, type: 'normal', nospeak: 1, cid }, undefined, { quiet: true })))
    if (!core.isSuccess(reply))
      return false
    const { dialogname, dialogcover } = isRecord(reply.message) ? reply.message : {}
    announcePost({ ...target, title: String(dialogname ?? target.title), avatar: String(dialogcover ?? target.avatar) }, message.spct)
    return true
  }

  /** To all friends who don't have it yet. */
  async function MultiplePost() {
    const friends = targets.friends?.flatMap(({ list }) => list).filter(friend => !isShared(friend)) ?? []
    if (!friends.length) {
      core.toast('暂无可分享的好友')
      return
    }
    const arrived = await masked(`正在发送：0/${friends.length}`, tell =>
      runPool(friends, shareWithFriend, { onProgress: (done, total) => tell(`正在发送：${done}/${total}`) }))
    const reached = arrived.filter(Boolean).length
    if (reached) {
      massSendsLeft.value--
      core.get('dialog/useDailyMassSendingLimit', { type: 'normal' }, { quiet: true }).catch(() => {})
    }
    if (reached === friends.length)
      finish('发送完成')
    else
      core.toast(`成功 ${reached} 个，失败 ${friends.length - reached} 个`)
  }

  // What is on its way still needs the message.
  onUnload(async () => {
    await Promise.allSettled(running)
    if (message.isOwn)
      core.get('dialog/clearmsg', { mid: message.mid }, { quiet: true }).catch(() => {})
  })

  return proxyRefs({ massSendsLeft, start, isShared, doShare, MultiplePost })
}
