import { core } from '@/core'
import { extractGroupShareParams } from '@/core/groupInviteContext'
import { type ShareCard, isArticle, isMoment, lookOf, momentOf } from './shareCard'

/** Called by a tap on a shared card. */
export function onShareinfoCardClick(card: ShareCard): unknown {
  if (isMoment(card)) {
    const aid = momentOf(card)
    return aid && core.navito('album/detail', { aid })
  }
  if (isArticle(card))
    return core.openWechatArticle(card.page || card.url)
  return lookOf({ ...card, style: '' }) === 'group' ? openGroupShareCard(card) : core.openPeerLink(card.page) || core.toast('该链接无法打开')
}

/** Opens the chat for members of the group, and the group's page for everybody else. */
export async function openGroupShareCard({ page }: ShareCard) {
  const { gid, invite_uid, fromuid } = extractGroupShareParams(page)
  if (!gid)
    return core.openPeerLink(page)
  const reply = await core.ask<{ groupmember?: { status: number } }>('group/detail', { gid }, { mask: true })
  if (!reply)
    return
  if (reply.groupmember?.status === 1)
    core.navito('dialog/index', { cid: gid, type: 'group' })
  else
    core.navito('group/detail', { gid, ...invite_uid && { invite_uid }, ...fromuid && { fromuid } })
}
