/*
 * Holds the actions that change friendship, blocking, remark and muting. Most follow one path:
 * check the card, ask the viewer where something is lost, send the request, show the reply, then
 * tell the rest of the app and update or reload the card. The card is a shallow ref in its
 * callers, so changes replace the whole object instead of setting a field. The steps after a
 * request run only once it has succeeded.
 */
import type { Ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { clearConversation } from '@/core/conversationCache'
import type { ServerReply } from '@/core/reply.dto'
import { siteText } from '@/core/siteTexts'
import { emit } from '@/platform/events'
import { conversationKey } from '@/shared/chat'
import { reconcileContactsAfterServerSuccess } from '@/utils/members/contactsReconcile'
import { makeFriend } from '@/utils/members/makeFriend'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { toggle } from '@/utils/requests/toggle'
import type { MemberProfile } from './member.dto'
import { isBlocked, isFriend } from './profile'

/** Changes the viewer's relation to the member on the card. `reload` reloads the card and returns it. */
export function useRelation(card: Ref<MemberProfile>, reload: () => Promise<MemberProfile | undefined>) {
  // Shared by all actions, so that two changes of the same relation don't overlap. A second tap on
  // `doshielding` during the first sends nothing.
  const { busy, runExclusive } = useBusy()

  /** Shows the result of a change. Only a refusal opens another page. */
  function finish(reply: ServerReply): boolean {
    const isDone: boolean = core.isSuccess(reply)
    core.toast(String(reply.message ?? ''), isDone ? undefined : reply.redirect, reply.type)
    return isDone
  }

  // Read at the time of use, as a reload replaces the card.
  const uid = () => card.value.member.uid

  const domakefriend = () => runExclusive(async () => {
    if (await makeFriend({ uid: uid(), isFriend: isFriend(card.value), needsApproval: card.value.validation_apply === 1 }))
      await reload()
  })

  const doagree = () => runExclusive(async () => {
    if (isFriend(card.value))
      return core.toast('对方已经是好友')
    // Taken before the request, because `changeOrReload` is given `reload`, which may replace the
    // card meanwhile.
    const { uid: cid, avatar, nickname: title } = card.value.member
    if (!finish(await changeOrReload(core.get<ServerReply>('member/makefriend', { uid: cid, confirmfriend: 'yes' }), reload)))
      return
    emit('DialogPost', { cid, type: 'normal', spct: '你们已经是好友了，开始聊天吧！', avatar, title })
    reconcileContactsAfterServerSuccess('friend-accept')
    await reload()
  })

  const doIgnore = () => runExclusive(async () => {
    if (!await core.confirm('是否确定要忽略本次好友申请？', '忽略好友申请'))
      return
    const reply = await core.post<ServerReply>('member/makefriend', { uid: uid(), ignoreapply: 'true' })
    // Unlike `finish`, this passes on the redirect after a success, too.
    core.toast(String(reply.message ?? ''), reply.redirect, reply.type)
  })

  const doshielding = () => runExclusive(async () => {
    // Kept from before the request: `load` below may replace the card, but the later steps need
    // the state that the tap started from.
    const wasBlocked = isBlocked(card.value)
    if (!wasBlocked && !await core.confirm('拉黑后将不再收到消息及动态的更新', '拉黑用户'))
      return
    const reply = await toggle('member/shielding', { uid: uid() }, {
      isOn: wasBlocked,
      async load() {
        const record = await reload()
        // Without a card the current state is unknown, so this must not pass for "not blocked".
        if (!record)
          throw new CallFailed('abort')
        return isBlocked(record)
      },
    })
    if (reply && !finish(reply))
      return
    reconcileContactsAfterServerSuccess(wasBlocked ? 'friend-unblock' : 'friend-block')
    // Without a reply the contacts are still reconciled, but the card is neither patched nor
    // reloaded from here.
    if (!reply)
      return
    // If the card can't be loaded again, the next tap must not undo this one.
    const { friend } = card.value
    // Chosen to suit `isBlocked`: unblocking sets the id to 0, blocking a stranger raises it from
    // 0 to 1, and a friend with id 5 keeps it and gets status 0.
    card.value = { ...card.value, friend: { ...friend, id: wasBlocked ? 0 : friend.id || 1, status: 0 } }
    await reload()
  })

  const doremove = () => runExclusive(async () => {
    if (!isFriend(card.value))
      return core.toast('对方还不是您的好友')
    if (!await core.confirm('删除好友将同时删除与对方的聊天记录', '删除好友'))
      return
    if (!finish(await changeOrReload(core.get<ServerReply>('member/rmfriend', { uid: uid() }), reload)))
      return
    // Only after the server has removed the friend; a refusal leaves the stored chat untouched.
    await clearConversation('normal', uid())
    reconcileContactsAfterServerSuccess('friend-delete')
    await reload()
  })

  /** Returns true if the new name was saved. */
  async function doremark(text: string): Promise<boolean> {
    const remark = text.trim()
    if (!remark) {
      core.toast(siteText('text_please_input_remark'))
      return false
    }
    // The result is false after a refusal; then the card keeps its old remark and no event is
    // sent.
    const isSaved = await runExclusive(async () => finish(await core.post<ServerReply>('member', { uid: uid(), setremark: 'true', remark })))
    if (!isSaved)
      return false
    // No reload is needed: `nameOf` prefers the remark and so gives the new name at once.
    card.value = { ...card.value, friend: { ...card.value.friend, remark } }
    emit('updateRemark', { uid: uid(), remark })
    reconcileContactsAfterServerSuccess('friend-remark')
    return true
  }

  const changeMuted = (on: boolean) => runExclusive(async () => {
    // Some servers have no `fuid` for a stranger.
    const cid = card.value.friend.fuid || uid()
    // The same 0 or 1 goes to the server, the card and the event.
    const muted = Number(on)
    const reply = await core.post<ServerReply>('friend/setMuted', { uid: cid, setMuted: 'true', muted })
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    card.value = { ...card.value, friend: { ...card.value.friend, muted } }
    // The key uses the same `cid` as the request, so with a `fuid` of 0 both refer to the member's
    // uid.
    emit('setMuted', { chatId: conversationKey({ type: 'normal', cid }), muted })
    core.toast(String(reply.message ?? ''), undefined, 'success')
  })

  return { busy, domakefriend, doagree, doIgnore, doshielding, doremove, doremark, changeMuted }
}
