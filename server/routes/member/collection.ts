import type { CollectionDetail, CollectionItem, CollectionKind, CollectionList } from '../../../src/page-member/collection/collection.dto'
import type { Data } from '../../base/database'
import type { Collection } from '../../data/collections'
import type { Message } from '../../data/conversations'
import type { Member } from '../../data/members'
import type { Call, Routes } from '../../routing'
import { desc, eq } from 'drizzle-orm'
import { kinds } from '../../../src/shared/chat'
import { isEachForwardable, isRecalled } from '../../../src/shared/chat/forwardRules'
import { timeText } from '../../base/dates'
import { checkMayPost, conversationOf } from '../../chat/conversations'
import { copyOf } from '../../chat/forwarding'
import { chatMessage, nameFor, sendMessage } from '../../chat/messages'
import { plainText } from '../../chat/chatHtml'
import { collections } from '../../data/collections'
import { messages, participants } from '../../data/conversations'
import { findGroup } from '../../data/groups'
import { findMember } from '../../data/members'
import { momentCard } from '../../moments/momentCard'
import { findMoment, momentRecord } from '../../moments/moments'
import { paged } from '../../paging'
import { Refusal, signedIn, success, text, whole } from '../../routing'

const PAGE_SIZE = 15
const LONGEST_NAME = 50

const messageKinds: Record<number, CollectionKind> = {
  [kinds.video]: 'video',
  [kinds.image]: 'image',
  [kinds.voice]: 'audio',
  [kinds.location]: 'location',
  [kinds.transfer]: 'transfer',
  [kinds.redpacket]: 'redpacket',
  [kinds.linkCard]: 'html',
  [kinds.forwardBundle]: 'html',
}

const icons: Record<CollectionKind, string> = {
  html: 'cuIcon-link',
  text: 'i-ri-file-text-line',
  video: 'cuIcon-video',
  image: 'cuIcon-pic',
  album: 'cuIcon-discover',
  location: 'cuIcon-location',
  audio: 'i-ri-mic-line',
  transfer: 'i-ri-wallet-3-line',
  redpacket: 'cuIcon-redpacket',
}

/** A kept message, as long as its writer hasn't taken it back and the member takes part in the conversation. */
function savedMessage(data: Data, me: Member, id: number) {
  const message = data.find(messages, { id })
  const side = message && data.find(participants, { key: message.key, uid: me.uid })
  return side && !isRecalled(message) ? { message, side } : undefined
}

function senderOf(data: Data, me: Member, uid: number, gid = 0) {
  const member = findMember(data, uid)
  return { nickname: member ? nameFor(data, me, member, gid) : '', avatar: member?.avatar ?? '' }
}

/** All shared moments are "[动态]"; their titles tell one from another. */
function remarkOf({ preview, special }: Message): string {
  const title = text((special?.value as { title?: unknown } | undefined)?.title)
  return title && !preview.includes(title) ? `${preview} ${title}` : preview
}

function listed(data: Data, me: Member, { id, type, aid, name, addtime }: Collection): CollectionItem {
  const item = (type: CollectionKind, remark: string, comefrom: string): CollectionItem =>
    ({ id, type, icon: icons[type], remark, comefrom, name, datetime: timeText(addtime) })

  if (type === 'album') {
    const moment = findMoment(data, me, aid)
    return moment
      ? item('album', plainText(moment.content) || (moment.vid ? '[视频]' : '[图片]'), senderOf(data, me, moment.uid).nickname)
      : item('album', '该动态已被删除', '动态')
  }
  const saved = savedMessage(data, me, aid)
  if (!saved)
    return item('text', '该聊天记录已被删除', '聊天')
  const { message, side } = saved
  const group = side.type === 'group' ? findGroup(data, side.cid) : undefined
  return item(messageKinds[message.highmode] ?? 'text', remarkOf(message), group?.name ?? senderOf(data, me, message.uid).nickname)
}

function detail(data: Data, me: Member, { id, type, aid, name, addtime }: Collection): CollectionDetail {
  const common = { id, name, datetime: timeText(addtime) }
  if (type === 'album') {
    const moment = findMoment(data, me, aid)
    const source = moment ? { ...momentRecord(data, me, moment), views: moment.views } : { id: 0 }
    return { ...common, type, basic: 'album', url: `album/detail?aid=${aid}`, source }
  }
  const saved = savedMessage(data, me, aid)
  if (!saved)
    return { ...common, type: 'text', basic: 'message', url: '', source: { id: 0 } }
  const { message, side } = saved
  const gid = side.type === 'group' ? side.cid : 0
  return {
    ...common,
    type: messageKinds[message.highmode] as Exclude<CollectionKind, 'album'> | undefined ?? 'text',
    basic: 'message',
    url: `dialog/index?cid=${side.cid}&type=${side.type}`,
    source: { ...chatMessage(message, side, senderOf(data, me, message.uid, gid), 0), chatid: side.cid },
  }
}

/** The member's favourite that a call names. */
function collectionOf({ data }: Call, { uid }: Member, id: unknown): Collection {
  const collection = data.find(collections, { id: whole(id), uid })
  if (!collection)
    throw new Refusal('该收藏不存在或已删除')
  return collection
}

function rename(call: Call, me: Member) {
  const { id } = collectionOf(call, me, call.params.cid)
  const name = text(call.params.name)
  if (name.length > LONGEST_NAME)
    throw new Refusal(`备注名称最多${LONGEST_NAME}个字`)
  call.data.change(collections, { id }, { name })
  return success('备注已保存')
}

/** What is said again when a favourite goes into a conversation. */
function copied(call: Call, me: Member, { type, aid }: Collection) {
  if (type === 'album')
    return momentCard({ ...call, params: { albumId: aid } })
  const saved = savedMessage(call.data, me, aid)
  if (!saved)
    throw new Refusal('该聊天记录已被删除')
  if (!isEachForwardable(saved.message))
    throw new Refusal('该消息不支持转发')
  return copyOf(saved.message)
}

export const routes: Routes = {
  'member/collection'(call): CollectionList | ReturnType<typeof success> {
    const { data } = call
    const me = signedIn(call)
    if (call.method === 'POST')
      return rename(call, me)
    const own = data.db.select().from(collections).where(eq(collections.uid, me.uid)).orderBy(desc(collections.id))
    return { title: '我的收藏', collections: paged(call, own, PAGE_SIZE).list.map(row => listed(data, me, row)), pagesize: PAGE_SIZE }
  },

  'member/viewcollect'(call): CollectionDetail {
    const me = signedIn(call)
    return detail(call.data, me, collectionOf(call, me, call.params.cid))
  },

  'member/delcollect'(call) {
    const { id } = collectionOf(call, signedIn(call), call.params.cid)
    call.data.remove(collections, { id })
    return success('已删除')
  },

  'dialog/collection'(call) {
    const me = signedIn(call)
    const place = conversationOf(call)
    checkMayPost(call.data, place)
    sendMessage(call.data, place, copied(call, me, collectionOf(call, me, call.params.id)))
    return success('已发送', { redirect: 'back' })
  },
}
