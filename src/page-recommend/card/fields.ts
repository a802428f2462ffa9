/*
 * Holds what pages need to show a member's card: the texts in order, an empty card, and the
 * actions that copy a WeChat id or open a chat. The keys of the texts are checked against
 * `CardView`, so renaming a field there fails the type check here.
 */
import { core } from '@/core'
import type { CardView } from '../recommend.dto'

/** The texts of a card in their order on the page. Each title has an icon or a picture. */
export const cardTexts = [
  { key: 'bio', title: '自我介绍', icon: 'i-ri-user-smile-line' },
  { key: 'provide_res', title: '我能提供的资源', icon: 'i-ri-hand-heart-line' },
  { key: 'need_res', title: '我需求的资源', icon: 'i-ri-search-eye-line' },
  { key: 'coop_mode', title: '期待合作方式', picture: '/static/images/hz.jpg' },
  { key: 'history', title: '历史成果', icon: 'i-ri-trophy-line' },
  { key: 'benefits', title: '好友福利', picture: '/static/images/fl.jpg' },
] as const satisfies readonly { key: keyof CardView, title: string, icon?: string, picture?: string }[]

/**
 * The base over which partial replies are spread. The object is shared, so copy it instead of
 * changing it.
 */
export const noCard: CardView = {
  uid: 0,
  avatar: '',
  nickname: '',
  level_name: '',
  wechat_id: '',
  wechat_qrcode: '',
  hello_wechat: '',
  bio: '',
  provide_res: '',
  need_res: '',
  coop_mode: '',
  history: '',
  history_imgs: [],
  benefits: '',
  friend_status: false,
  is_friend: false,
  accept_private: false,
  validation_apply: false,
}

/**
 * An id that consists of blanks counts as empty: nothing is copied.
 */
export function copyWechat(id: string) {
  const text = id.trim()
  if (text)
    return core.copy(text, '复制成功', '复制失败，请重试')
  core.toast('微信号为空')
}

export const openChat = (cid: number) => core.navito('dialog/index', { cid, type: 'normal' })
