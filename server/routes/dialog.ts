import type { Place } from '../conversations'
import type { Data } from '../data'
import type { Message } from '../data/conversations'
import type { Call, Routes } from '../routing'
import { markRead, messagesOf, placeOf, silence } from '../conversations'
import { after, findMessage, indexAfter, newestId } from '../data/conversations'
import { isManager } from '../data/groups'
import { findFriendship, hasBlocked } from '../data/members'
import { chatMessage, say, titleOf } from '../messages'
import { Refusal, success, text, whole } from '../routing'
import { articleCard, readMessage } from '../writing'

const PAGE = 30

const rows = (data: Data, place: Place, messages: Message[]) => messages.map(message => chatMessage(data, place, message))

/** What came before a message, one page of it. */
function olderPage(data: Data, place: Place, firstid: number) {
  const messages = messagesOf(place)
  const end = indexAfter(messages, firstid - 1)
  const page = messages.slice(Math.max(0, end - PAGE), end)
  return { count: page.length, firstid: page[0]?.id ?? 0, lastid: page.at(-1)?.id ?? 0, messages: rows(data, place, page) }
}

function groupFields({ me, group }: Place & { type: 'group' }) {
  return {
    group: {
      id: group.id,
      uid: group.uid,
      name: group.name,
      pic: group.pic,
      notice: group.notice,
      noticedate: group.noticedate,
      description_img: '',
      float_icon: { enabled: 0 },
    },
    ismanager: isManager(group, me.uid),
    mute_schedule: { enabled: 0, start: 0, end: 0 },
    noticePopupQuota: 1,
  }
}

function peerFields(data: Data, { me, peer }: Place & { type: 'normal' }) {
  const isFriend = Boolean(findFriendship(data, me.uid, peer.uid))
  return {
    member: {
      uid: peer.uid,
      avatar: peer.avatar,
      usersign: peer.alias,
      is_friend: Number(isFriend),
      authenticated: 1,
      status: Number(!peer.banned),
    },
    group: { id: 0, uid: 0, noticedate: 0, notice: '', description_img: '' },
    ismanager: false,
    safeRemind: isFriend ? '' : '对方还不是你的好友，请勿轻信转账、兼职等信息，谨防受骗',
  }
}

/** The conversation with its newest messages, or with what came after the ones that the phone holds. */
function conversation(data: Data, place: Place, lastid: number) {
  const all = messagesOf(place)
  const messages = lastid ? after(all, lastid) : all.slice(-PAGE)
  const cantpostText = silence(data, place)
  return {
    title: titleOf(data, place),
    messages: rows(data, place, messages),
    firstid: messages[0]?.id ?? 0,
    lastid: newestId(place.conversation),
    avatar: place.me.avatar,
    showread: true,
    canpost: !cantpostText,
    cantpostText,
    customMenus: [],
    imgcompress: 0,
    disableShare: [3, 5, 6],
    isreport: false,
    ...place.type === 'group' ? groupFields(place) : peerFields(data, place),
  }
}

function checkWriting(data: Data, place: Place) {
  const reason = silence(data, place)
  if (reason)
    throw new Refusal(reason)
  // Nobody is told beforehand that somebody has blocked them.
  if (place.type === 'normal' && hasBlocked(data, place.cid, place.me.uid))
    throw new Refusal('消息已发出，但被对方拒收了')
}

function setRead(call: Call) {
  markRead(call.data, placeOf(call), whole(call.params.lastmid))
  return success('已读')
}

export const dialogRoutes: Routes = {
  dialog(call) {
    const place = placeOf(call)
    if (text(call.params.getchat) === 'yes')
      return olderPage(call.data, place, whole(call.params.firstid))
    return conversation(call.data, place, whole(call.params.lastid))
  },

  /** What has arrived while the phone showed something else. */
  'dialog.redialog': (call) => {
    const place = placeOf(call)
    const messages = after(messagesOf(place), whole(call.params.lastmid))
    return success({ lastmid: newestId(place.conversation), messages: rows(call.data, place, messages) })
  },

  'dialog.postchat': (call) => {
    const place = placeOf(call)
    checkWriting(call.data, place)
    const message = say(call.data, place, readMessage(call, place))
    return { status: 1, message: chatMessage(call.data, place, message), touid: place.cid }
  },

  'dialog.sharewxarticle': (call) => {
    // The way over the picker of conversations comes without one.
    if (!whole(call.params.cid))
      throw new Refusal('该功能暂未开放')
    const place = placeOf(call)
    checkWriting(call.data, place)
    return success(chatMessage(call.data, place, say(call.data, place, articleCard(text(call.params.url), place))))
  },

  'dialog.getnewchat': (call) => {
    const place = placeOf(call)
    const message = findMessage(messagesOf(place), whole(call.params.mid))
    if (!message)
      throw new Refusal('消息不存在')
    if (whole(call.params.setread))
      markRead(call.data, place, message.id)
    return success(chatMessage(call.data, place, message))
  },

  'dialog.setread': setRead,
  'dialog.setreader': setRead,

  /** The message is on its way already; there is no push service that could wake the other phone. */
  'dialog.notice': (call) => {
    placeOf(call)
    return success('已通知')
  },
}
