import { proxyRefs, reactive, ref } from 'vue'
import { useFinish } from '@/composables/useFinish'
import { useProgressMask } from '@/composables/useProgressMask'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onUnload } from '@/platform/pages'
import { conversationKey } from '@/shared/chat'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'
import { postIntoChat } from '@/utils/chat/postIntoChat'
import { postOnce } from '@/utils/requests/postOnce'
import { replyOf } from '../forwarding/forwardRunners'
import { announcePost } from '../index/conversation/previews'
import { runPool } from '../runPool'
import type { Target, Targets } from './useTargets'

interface Shared {
  mid: number
  /** the preview in the conversation list */
  spct: string
  /** the message was created for this page and has to be deleted afterwards */
  isOwn: boolean
}

/** Sends one message to a conversation with each tap, or to all friends at once. */
export function useSingleShare(targets: Targets) {
  let message: Shared = { mid: 0, spct: '', isOwn: false }
  const massSendsLeft = ref(0)
  /** by conversation: false while the message is being sent, true when it was sent */
  const shared = reactive(new Map<string, boolean>())
  /** The conversations for which a message to all friends got no answer. They may have it. */
  const unanswered = new Set<string>()
  const withProgressMask = useProgressMask()
  const finish = useFinish()
  const running: Promise<unknown>[] = []

  const isShared = (target: Target) => shared.has(conversationKey(target))

  async function start(given: Shared) {
    message = given
    massSendsLeft.value = positiveInteger(await core.get<unknown>('dialog/checkDailyMassSendingLimit', {}, { quiet: true, allowText: true }))
  }

  /** Sends the message once to a target and tracks its state. Resolves with the server's reply. */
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

  /** Asks before anybody might get the message twice. */
  async function mayRepeat(receivers: Target[]): Promise<boolean> {
    const count = receivers.filter(target => unanswered.has(conversationKey(target))).length
    return !count || core.confirm(`${count} 位好友的发送结果未知，可能已经收到。再次发送，对方可能会收到两次。`, '确定再次发送？', { confirmText: '再次发送', danger: true })
  }

  async function doShare(target: Target) {
    if (!isShared(target)) {
      if (!await mayRepeat([target]))
        return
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
    const isOnline = core.networkState
    const reply = await send(target, () => replyOf(postOnce('dialog/share', { mid: message.mid, type: 'normal', nospeak: 1, cid }, undefined, { quiet: true })))
    if (!reply && isOnline)
      unanswered.add(conversationKey(target))
    if (!core.isSuccess(reply))
      return false
    const { dialogname, dialogcover } = isRecord(reply.message) ? reply.message : {}
    announcePost({ ...target, title: String(dialogname ?? target.title), avatar: String(dialogcover ?? target.avatar) }, message.spct)
    return true
  }

  /** Sends the message to all friends who don't have it yet. */
  async function MultiplePost() {
    const friends = targets.friends?.flatMap(({ list }) => list).filter(friend => !isShared(friend)) ?? []
    if (!friends.length) {
      core.toast('暂无可分享的好友')
      return
    }
    if (!await mayRepeat(friends))
      return
    const results = await withProgressMask(`正在发送：0/${friends.length}`, tell =>
      runPool(friends, shareWithFriend, { onProgress: (done, total) => tell(`正在发送：${done}/${total}`) }))
    const sentCount = results.filter(Boolean).length
    if (sentCount) {
      massSendsLeft.value--
      core.get('dialog/useDailyMassSendingLimit', { type: 'normal' }, { quiet: true }).catch(() => {})
    }
    if (sentCount === friends.length)
      finish('发送完成')
    else
      core.toast(`成功 ${sentCount} 个，失败 ${friends.length - sentCount} 个`)
  }

  // Running requests still need the message.
  onUnload(async () => {
    await Promise.allSettled(running)
    if (message.isOwn)
      core.get('dialog/clearmsg', { mid: message.mid }, { quiet: true }).catch(() => {})
  })

  return proxyRefs({ massSendsLeft, start, isShared, doShare, MultiplePost })
}
