import { core } from '@/core'
import type { MemberProfile } from './member.dto'
import { isBlocked, isFriend } from './profile'

/** The data that the rows of a card depend on. */
export interface CardContext {
  card: MemberProfile
  /** uid of the viewer, 0 for a visitor */
  viewer: number
  /** id of the group from which the card was opened */
  fg: number
  /** The card was opened from a chat. */
  fromDialog: boolean
  /** This phone has stored messages of the private chat. */
  hasLocalChat: boolean
}

interface CardActions {
  mention: () => unknown
  shareCard: () => unknown
  shareWechatCard: () => unknown
  clearHistory: () => unknown
  doshielding: () => unknown
}

interface CardRow {
  text: string
  isShown: unknown
  value?: string
  isDanger?: boolean
  /** a style class of the text */
  extra?: string
  tap?: () => unknown
}

/** A protective group hides its members from strangers. */
export const isProtected = (card: MemberProfile) => card.group.id > 0 && card.group.protective === true && !isFriend(card)

export const isOwn = ({ card, viewer }: Pick<CardContext, 'card' | 'viewer'>) => viewer === card.member.uid

/** The rows below a member's name, in groups. */
export function cardRows(view: CardContext, actions: CardActions): CardRow[][] {
  const { card, viewer, fg, fromDialog, hasLocalChat } = view
  const { member } = card
  const { uid, brand_link: brand, friend_label_summary: labels } = member
  const own = isOwn(view)
  const friend = isFriend(card)
  const open = !isProtected(card)
  const other = !own && viewer > 0

  const groups: CardRow[][] = [
    [
      { text: '好友标签', isShown: own && viewer > 0, value: labels || '给好友打标签', tap: () => core.navito('member/friend-labels') },
      { text: '好友标签', isShown: other && friend, value: labels || '选标签', tap: () => core.navito('member/friend-label-assign', { fuid: uid }) },
      { text: '好友相册', isShown: card.actions.moments && open, tap: () => core.navito('album/index', { uid, myself: 1 }) },
      { text: '服务商交易', isShown: member.is_s === 1 && member.provider_trade_visible !== false, value: '流量券买卖/回收', tap: () => core.navito('provider/detail', { uid }) },
      { text: 'Orvane小店', isShown: open, tap: () => member.shopStatus === 'opened' ? core.navito('shop/index', { uid }) : core.toast('未入驻Orvane小店') },
      { text: '微信号', isShown: member.msn && friend, value: member.msn, tap: () => core.copy(member.msn ?? '') },
      brand?.name && brand.url
        ? { text: '品牌链接', isShown: true, value: brand.name, tap: () => core.openPeerLink(brand.url) }
        : { text: '品牌链接', isShown: true, value: '无' },
    ],
    [
      { text: '@ TA', isShown: other && fg && fromDialog, tap: actions.mention },
      { text: '转账', isShown: other && card.actions.transfer && open, tap: () => core.navito('credit/transfer', { uid }) },
      { text: '分享Orvane名片', isShown: !own && open, tap: actions.shareCard },
      { text: '分享微信名片', isShown: !own && member.wechat_qrcode && open, tap: actions.shareWechatCard },
    ],
    card.navs.map(({ title, url, extra }) => ({ text: title, extra, isShown: true, tap: () => core.navito(url) })),
    [
      { text: '清空聊天记录', isShown: other && hasLocalChat, isDanger: true, tap: actions.clearHistory },
      { text: isBlocked(card) ? '取消拉黑' : '拉黑此用户', isShown: other && card.actions.shielding, isDanger: !isBlocked(card), tap: actions.doshielding },
    ],
  ]
  return groups.map(rows => rows.filter(row => row.isShown)).filter(rows => rows.length)
}
