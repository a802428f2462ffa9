import { onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import { positiveInteger } from '@/shared/positiveInteger'
import { decoded } from '@/platform/decoded'
import { onHide, onLoad, onShow } from '@/platform/pages'
import { onQrUpdated, type WechatQrNotice } from '@/utils/members/wechatQrNotice'
import { asksForFriendship } from './profile'
import { useCardRecord } from './useCardRecord'

/** Whose card a page was opened for, and from where. */
function cardTarget(query: Record<string, string>) {
  // A link to a shop leads there from a conversation too.
  const isChat = Boolean(query.cid) && query.type === 'normal' && !query.mid
  const scanned = (name: string) => query.q && core.urlParams(decoded(query.q), name)
  const uid = positiveInteger(isChat ? query.cid : query.uid ?? scanned('uid'))
  return {
    uid,
    /** a shop, where no member is named */
    mid: uid ? 0 : positiveInteger(query.mid ?? scanned('mid')),
    fg: positiveInteger(query.fg),
    /** the chat under the card */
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

  // Pages above change labels, do-not-disturb and more. A request that waits counts as seen with each look, so it stays.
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
