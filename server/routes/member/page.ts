import type { LinkPage, LinkPages } from '../../../src/page-member/page/linkPages.dto'
import type { Member } from '../../data/members'
import type { Call, Routes } from '../../routing'
import { attachmentUrl } from '../../base/addresses'
import { checkMayPost, conversationOf } from '../../chat/conversations'
import { sendMessage } from '../../chat/messages'
import { escapeText } from '../../chat/chatHtml'
import { linkCard } from '../../chat/linkCards'
import { linkPages } from '../../data/linkPages'
import { isMerchant, isPhone, linksOf, linkTarget } from '../../members/links'
import { isFields, Refusal, signedIn, success, text, whole } from '../../routing'
import { ownPicture } from '../../site/uploads'

type Link = typeof linkPages.$inferSelect

const MOST_LINKS = 50

const isWebAddress = (url: string) => /^https?:\/\/\S+$/i.test(url)

/** A web address, a page of the app or a number to call, and nothing that could do more. */
const isOpenable = (url: string) => isPhone(url) || isWebAddress(url) || /^[\w-]+\/[\w/?=&%.-]+$/.test(url)

function listed({ uid: _, ...link }: Link): LinkPage {
  return { ...link, picture: link.pic && attachmentUrl(link.pic), pageUrl: linkTarget(link.url) }
}

function linkOf({ data, params }: Call, { uid }: Member): Link {
  const link = data.find(linkPages, { id: whole(params.pid), uid })
  if (!link)
    throw new Refusal('链接不存在或已删除')
  return link
}

function save(call: Call, me: Member) {
  const { data, params } = call
  const given = isFields(params.data) ? params.data : {}
  const [name, url, pic, icon] = [given.name, given.url, given.pic, given.icon].map(text) as [string, string, string, string]
  if (!name || name.length > 50)
    throw new Refusal('请输入50字以内的页面标题')
  if (!isOpenable(url) || url.length > 500)
    throw new Refusal('页面链接须为网页地址或电话号码')
  if (!/^[\w -]{0,50}$/.test(icon))
    throw new Refusal('图标样式无效')
  const known = whole(params.pid) ? linkOf(call, me) : undefined
  // Where an address leads, an administrator looks first.
  const status = isWebAddress(url) ? Number(known?.url === url && known.status) : 1
  const link = { name, url, pic: pic && ownPicture(call, pic), icon, displayorder: whole(given.displayorder), ismenu: Number(whole(given.ismenu) === 1), status }
  if (known)
    data.change(linkPages, { id: known.id }, link)
  else if (data.count(linkPages, { uid: me.uid }) >= MOST_LINKS)
    throw new Refusal(`最多可创建${MOST_LINKS}个链接`)
  else
    data.add(linkPages, { ...link, uid: me.uid })
  return success('保存成功')
}

function send(call: Call, me: Member) {
  const { name, url, pic } = linkOf(call, me)
  const place = conversationOf(call)
  checkMayPost(call.data, place)
  sendMessage(call.data, place, isPhone(url)
    ? { highmode: 0, message: escapeText(`${name}：${url}`) }
    // A small card is for whoever or whatever has a page here.
    : linkCard({ url, title: name, cover: pic && attachmentUrl(pic), ...isWebAddress(url) && { desc: url, style: 'large' } }, me))
  return success('发送成功', { redirect: 'back' })
}

const list = ({ data }: Call, { uid }: Member): LinkPages =>
  ({ title: '页面管理', pages: linksOf(data, uid).map(listed), isMerchant: isMerchant(data, uid) })

export const routes: Routes = {
  'member/page'(call): LinkPages | ReturnType<typeof success> {
    const { params, data, method } = call
    const me = signedIn(call)
    if (method === 'GET')
      return list(call, me)
    if (text(params.sendPage))
      return send(call, me)
    if (!text(params.removePage))
      return save(call, me)
    data.remove(linkPages, { id: linkOf(call, me).id })
    return success('删除成功')
  },
}
