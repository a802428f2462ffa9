/*
 * Serves a single conversation: its pages of messages, new arrivals, posting, sharing, read marks,
 * pinning and removal. Most handlers start with conversationOf, which supplies the member, the
 * participant record and either the group or the peer. Handlers that post call checkMayPost before
 * sendMessage, and messages go out through chatMessages, which gives them the form the phone
 * shows. Sharing without a target only prepares a message, whose id is returned for a later choice
 * of conversations.
 */
import type { ArrivalsReply, DialogReply, HistoryPage, PostReply } from '../../src/page-dialog/index/conversation/conversation.dto'
import { kinds } from '../../src/shared/chat'
import { normalizeFloatIcon } from '../../src/shared/groups/floatIcon'
import type { Data } from '../base/database'
import type { Conversation } from '../chat/conversations'
import { changeParticipant, checkMayPost, conversationOf, markRead, markVoicePlayed, messagesAfter, messagesBefore, openConversation, postingRestriction } from '../chat/conversations'
import { articleCard, linkCard } from '../chat/linkCards'
import { readMessage } from '../chat/messageInput'
import { chatMessages, prepareMessage, sendMessage, conversationTitle } from '../chat/messages'
import type { NewMessage } from '../data/conversations'
import { messages } from '../data/conversations'
import { groups, isManager } from '../data/groups'
import type { Member } from '../data/members'
import { isProvider } from '../data/providers'
import { findFriendship } from '../data/relations'
import { defaultMenu, readMenu } from '../groups/menus'
import { rewardMessage } from '../groups/points'
import { isRealNameVerified } from '../members/identities'
import { shopMenu } from '../members/links'
import { isMomentCard, momentCard } from '../moments/momentCard'
import { videoCard, videoInLink } from '../moments/shortVideos'
import { sharedProxyPay } from '../money/proxyPay'
import type { Call, Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

const PAGE_SIZE = 30

/** The page of messages before `firstid`. */
function olderPage(data: Data, conversation: Conversation, firstid: number): HistoryPage {
  // An id of 0 must not reach messagesBefore, where it means the newest messages, as
  // conversationPage uses it. The phone would then get the latest page again instead of an empty
  // one.
  const page = firstid ? messagesBefore(data, conversation, firstid, PAGE_SIZE) : []
  // The first message of the page becomes the limit of the next request. If the page before 120
  // holds the messages 90 to 119, firstid is 90, so messagesBefore has to return the oldest first.
  return { count: page.length, firstid: page[0]?.id ?? 0, messages: chatMessages(data, conversation, page) }
}

/**
 * Returns what the page needs only for a group. Its `group` and `ismanager` replace the defaults
 * in noGroup, so both keys must keep the same names there.
 */
function groupFields(data: Data, { me, group }: Conversation & { type: 'group' }) {
  const { id, uid, pic, notice, noticedate, description_img, float_icon } = group
  return {
    group: { id, uid, pic, notice, noticedate, description_img, float_icon: { ...normalizeFloatIcon(float_icon) } },
    ismanager: isManager(data, group, me.uid),
    mute_schedule: { enabled: Number(group.mute_schedule_enabled), start: group.mute_schedule_start, end: group.mute_schedule_end },
    noticePopupQuota: 1,
    menu: group.menu ?? defaultMenu,
    owner_is_provider: isProvider(data, uid),
  }
}

/**
 * Stands in for a group in one-to-one conversations, so that the page finds these fields in either
 * case.
 */
const noGroup = { group: { id: 0, uid: 0, noticedate: 0, notice: '', description_img: '' }, ismanager: false }

/**
 * Counterpart of groupFields for a conversation with one person. The status is 1 for a member in
 * good standing and 0 for a banned one, and the warning is meant for people who are not friends
 * yet.
 */
function peerFields(data: Data, { me, peer }: Conversation & { type: 'normal' }) {
  const isFriend = Boolean(findFriendship(data, me.uid, peer.uid))
  return {
    member: {
      uid: peer.uid,
      avatar: peer.avatar,
      usersign: peer.alias,
      is_friend: isFriend,
      authenticated: isRealNameVerified(data, peer.uid),
      status: Number(!peer.banned),
    },
    customMenus: shopMenu(data, peer.uid),
    safeRemind: isFriend ? '' : '对方还不是你的好友，请勿轻信转账、兼职等信息，谨防受骗',
  }
}

/** The conversation with its newest messages, or only those after `lastid` if the phone has cached the others. */
function conversationPage(data: Data, conversation: Conversation, lastid: number): DialogReply {
  // With lastid 250 only later messages are sent, without a limit of PAGE_SIZE here. With 0 the
  // newest 30 at most are sent.
  const page = lastid ? messagesAfter(data, conversation, lastid) : messagesBefore(data, conversation, 0, PAGE_SIZE)
  // The text serves as reason and flag at once: canpost below is true exactly when there is no
  // text.
  const cantpostText = postingRestriction(data, conversation)
  return {
    title: conversationTitle(data, conversation),
    messages: chatMessages(data, conversation, page),
    firstid: page[0]?.id ?? 0,
    lastid: conversation.participant.last,
    avatar: conversation.me.avatar,
    showread: true,
    canpost: !cantpostText,
    cantpostText,
    customMenus: [],
    imgcompress: 0,
    disableShare: [3, 5, 6],
    isreport: true,
    ...noGroup,
    ...conversation.type === 'group' && groupFields(data, conversation),
    ...conversation.type === 'normal' && peerFields(data, conversation),
  }
}

/**
 * Serves two routes, and updates both the read position, from lastmid, and the voice message named
 * by mid.
 */
function setRead(call: Call) {
  const conversation = conversationOf(call)
  markRead(call.data, conversation, whole(call.params.lastmid))
  markVoicePlayed(call.data, conversation, whole(call.params.mid))
  return success('已读')
}

/**
 * Chooses the card by the most specific sign first: a payment request, then a moment, then a link
 * that contains a video. Any other link becomes a plain link card, so a new kind has to be tested
 * before that fallback.
 */
function sharedCard(call: Call, me: Member): NewMessage {
  if (whole(call.params.highmode) === kinds.proxyPay)
    return sharedProxyPay(call, me)
  if (isMomentCard(call.params))
    return momentCard(call)
  const vid = videoInLink(text(call.params.url))
  return vid ? videoCard(call, me, vid) : linkCard(call.params, me)
}

export const routes: Routes = {
  dialog(call): DialogReply | HistoryPage {
    const conversation = conversationOf(call)
    if (text(call.params.getchat) === 'yes')
      return olderPage(call.data, conversation, whole(call.params.firstid))
    return conversationPage(call.data, conversation, whole(call.params.lastid))
  },

  /** The conversation without messages, for a phone that has cached them. */
  'dialog/index'(call): DialogReply {
    const conversation = conversationOf(call)
    // Passing the last message's own id leaves nothing after it. A conversation whose last id is 0
    // takes the other branch of conversationPage instead.
    return conversationPage(call.data, conversation, conversation.participant.last)
  },

  /** The messages after the last one that the phone has. */
  'dialog/redialog'(call): ArrivalsReply {
    const conversation = conversationOf(call)
    const arrived = messagesAfter(call.data, conversation, whole(call.params.lastmid))
    // The phone sends lastmid back with its next request, so it marks where the following poll
    // continues.
    return success({ lastmid: conversation.participant.last, messages: chatMessages(call.data, conversation, arrived) })
  },

  'dialog/postchat'(call): PostReply {
    const conversation = conversationOf(call)
    checkMayPost(call.data, conversation)
    const message = sendMessage(call.data, conversation, readMessage(call, conversation))
    // Points are given only after sendMessage has returned, so a refused message earns none.
    if (conversation.group)
      rewardMessage(call.data, conversation.group, conversation.me.uid)
    // chatMessages works on lists, hence the list of one. The name and picture are added for the
    // phone's list of conversations.
    const written = { ...chatMessages(call.data, conversation, [message])[0], dialogname: conversationTitle(call.data, conversation), dialogcover: conversation.group?.pic ?? conversation.peer?.avatar }
    return { status: 1, message: written, touid: conversation.cid }
  },

  /** Prepares a message with a link. The member then chooses the conversations that it is sent to. */
  'dialog/shareweb'(call) {
    const me = signedIn(call)
    return success({ id: prepareMessage(call.data, me, sharedCard(call, me)).id })
  },

  'dialog/sharewxarticle'(call) {
    const me = signedIn(call)
    const card = articleCard(text(call.params.url), me)
    // Without a conversation the message is only prepared, and the member then chooses the conversations.
    if (!whole(call.params.cid))
      return success({ id: prepareMessage(call.data, me, card).id })
    // From here the card is posted directly, so the right to post is checked as in postchat.
    const conversation = conversationOf(call)
    checkMayPost(call.data, conversation)
    const message = sendMessage(call.data, conversation, card)
    return success(chatMessages(call.data, conversation, [message])[0])
  },

  'dialog/getnewchat'(call) {
    const conversation = conversationOf(call)
    // The key limits the search to this conversation. An id from another one counts as not found,
    // even if the message exists.
    const message = call.data.find(messages, { id: whole(call.params.mid), key: conversation.key })
    if (!message)
      throw new Refusal('消息不存在')
    if (whole(call.params.setread))
      markRead(call.data, conversation, message.id)
    return success(chatMessages(call.data, conversation, [message])[0])
  },

  /** Saves the shortcut buttons above the editor, which all members of the group see. */
  'dialog/savemenu'(call) {
    // The conversation is opened as a group whatever the request says, and the menu is stored in
    // the group itself, not per member.
    const { me, group } = openConversation(call.data, signedIn(call), 'group', whole(call.params.cid))
    if (!group || !isManager(call.data, group, me.uid))
      throw new Refusal('只有群主和管理员可以修改')
    call.data.change(groups, { id: group.id }, { menu: readMenu(call.params.menu) })
    return success('保存成功')
  },

  'dialog/setread': setRead,
  'dialog/setreader': setRead,

  /** Does nothing: the message has been delivered already, and this server has no push service. */
  'dialog/notice'(call) {
    conversationOf(call)
    return success('已通知')
  },

  'dialog/settop'(call) {
    const conversation = conversationOf(call)
    // The new state is the opposite of the stored one, so sending the request twice restores the
    // first state.
    const pinned = !conversation.participant.pinned
    changeParticipant(call.data, conversation, { pinned })
    return success(pinned ? '已置顶' : '已取消置顶')
  },

  'dialog/rmdialog'(call) {
    const conversation = conversationOf(call)
    // Deletes no messages; it records the last id at the time of removal in this member's
    // participant record. The unread count and the pin are reset along with it.
    changeParticipant(call.data, conversation, { removed: conversation.participant.last, unread: 0, pinned: false })
    return success('已删除')
  },
}
