/*
 * Manages the links that members keep in their own list and send to chats. saveLink validates and
 * stores a link, ownLink fetches it for its owner alone, and sendLink turns it into a message
 * whose form depends on the kind of address. The status decides whether others see a link in a
 * shop's menu.
 */
import type { LinkPage } from '../../src/page-member/page/linkPages.dto'
import { attachmentUrl } from '../base/addresses'
import { escapeText } from '../chat/chatHtml'
import { checkMayPost, conversationOf } from '../chat/conversations'
import { linkCard } from '../chat/linkCards'
import { sendMessage } from '../chat/messages'
import { linkPages } from '../data/linkPages'
import type { Member } from '../data/members'
import type { Call } from '../routing'
import { isRecord, Refusal, success, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'
import { isPhone, linkTarget } from './links'

type Link = typeof linkPages.$inferSelect

const MAX_LINKS = 50

const isWebAddress = (url: string) => /^https?:\/\/\S+$/i.test(url)

/** Accepts web addresses, pages of the app and phone numbers, but no other schemes like "javascript:". */
const isOpenable = (url: string) => isPhone(url) || isWebAddress(url) || /^[\w-]+\/[\w/?=&%.-]+$/.test(url)

/**
 * Drops the uid from the reply; an empty pic stays empty instead of becoming an address.
 */
export function linkRecord({ uid: _, ...link }: Link): LinkPage {
  return { ...link, picture: link.pic && attachmentUrl(link.pic), pageUrl: linkTarget(link.url) }
}

export function ownLink({ data, params }: Call, { uid }: Member): Link {
  const link = data.find(linkPages, { id: whole(params.pid), uid })
  if (!link)
    throw new Refusal('链接不存在或已删除')
  return link
}

export function saveLink(call: Call, me: Member) {
  const { data, params } = call
  const given = isRecord(params.data) ? params.data : {}
  const [name, url, pic, icon] = [given.name, given.url, given.pic, given.icon].map(text) as [string, string, string, string]
  if (!name || name.length > 50)
    throw new Refusal('请输入50字以内的页面标题')
  if (!isOpenable(url) || url.length > 500)
    throw new Refusal('页面链接须为网页地址或电话号码')
  // Allows word characters, spaces and hyphens. An empty icon passes too, and the shop menu then
  // uses its default.
  if (!/^[\w -]{0,50}$/.test(icon))
    throw new Refusal('图标样式无效')
  // A pid of 0 means a new link; any other must belong to the member.
  const known = whole(params.pid) ? ownLink(call, me) : undefined
  // A new web address is hidden until an administrator has approved it.
  const status = isWebAddress(url) ? Number(known?.url === url && known.status) : 1
  // Renaming an approved web link keeps its status, while changing its address sets it back to 0.
  // Phone numbers and app pages get 1 at once.
  const link = { name, url, pic: pic && ownPicture(call, pic), icon, displayorder: whole(given.displayorder), ismenu: Number(whole(given.ismenu) === 1), status }
  // Testing for a known link first lets members who have reached the limit still edit.
  if (known)
    data.change(linkPages, { id: known.id }, link)
  else if (data.count(linkPages, { uid: me.uid }) >= MAX_LINKS)
    throw new Refusal(`最多可创建${MAX_LINKS}个链接`)
  else
    data.add(linkPages, { ...link, uid: me.uid })
  return success('保存成功')
}

export function sendLink(call: Call, me: Member) {
  const { name, url, pic } = ownLink(call, me)
  const conversation = conversationOf(call)
  // Has to run before sendMessage, so that a refusal leaves nothing in the chat.
  checkMayPost(call.data, conversation)
  // A phone number goes out as plain text, escaped because the name is free input.
  sendMessage(call.data, conversation, isPhone(url)
    ? { highmode: 0, message: escapeText(`${name}：${url}`) }
    // Web addresses get the large card, pages of the app the small one.
    : linkCard({ url, title: name, cover: pic && attachmentUrl(pic), ...isWebAddress(url) && { desc: url, style: 'large' } }, me))
  return success('发送成功', { redirect: 'back' })
}
