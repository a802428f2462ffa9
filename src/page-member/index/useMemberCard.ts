import { onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import { decoded } from '@/platform/decoded'
import { onHide, onLoad, onShow } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import { onQrUpdated, type WechatQrNotice } from '@/utils/members/wechatQrNotice'
import { asksForFriendship } from './profile'
import { useCardRecord } from './useCardRecord'

/** Reads from the query whose card to show, and which page opened it. */
function cardTarget(query: Record<string, string>) {
  // A shop's link that was opened in a conversation has `cid` and `type`, too.
  const isChat = Boolean(query.cid) && query.type === 'normal' && !query.mid
  const scanned = (name: string) => query.q && core.urlParams(decoded(query.q), name)
  const uid = positiveInteger(isChat ? query.cid : query.uid ?? scanned('uid'))
  return {
    uid,
    /** id of a shop, if no member is given */
    mid: uid ? 0 : positiveInteger(query.mid ?? scanned('mid')),
    fg: positiveInteger(query.fg),
    /** The card was opened from a chat. */
    fromDialog: isChat || query.fp === 'dialog',
  }
}

export function useMemberCard() {
  const record = useCardRecord()
  const { card } = record
  const target = ref(cardTarget({}))

  function open() {
    const { uid, fg, mid } = target.value
    return record.load(uid, fg, mid)
  }

  onLoad((query) => {
    target.value = cardTarget(query)
    if (target.value.uid || target.value.mid)
      void open()
    else
      core.toast('无效的用户编号', 'back')
  })

  // Reload the card after other pages were open. Not with an unanswered friend request: the server marks it as seen with
  // each load.
  let wasCovered = false
  onHide(() => wasCovered = true)
  onShow(() => {
    if (wasCovered && record.loaded.value && !asksForFriendship(card.value))
      void open()
  })

  onScopeDispose(onQrUpdated(({ url }: WechatQrNotice) => {
    if (card.value.member.uid === core.userinfo.uid)
      card.value = { ...card.value, member: { ...card.value.member, wechat_qrcode: url } }
  }))

  return { ...record, target, open }
}
