/*
 * Builds the start page of the app and the list of conversations, and handles pinning, deleting
 * and registering a phone. placesOf gathers the conversations of a member, dialogRows drops the
 * deleted ones and sorts the rest, and countUnread adds up the badge from these same rows. The
 * start page and the list therefore agree on the number of unread messages. Pinning and deleting
 * change the member's own side of the conversation, which the next list reads again.
 */
import type { Place } from '../conversations'
import type { Data } from '../data'
import type { Member } from '../data/members'
import type { Routes } from '../routing'
import type { DialogRow } from '../../src/core/pending/types'
import { staticUrl } from '../addresses'
import { enter, messagesOf, placeOf, unreadOf } from '../conversations'
import { newestId, privateKey } from '../data/conversations'
import { nameFor, preview, titleOf } from '../messages'
import { findMember } from '../data/members'
import { Refusal, signedIn, success, text } from '../routing'
import { registerPhone } from '../sessions'
import { pendingStep } from './bind'
import { tabs } from './site'

/** Every conversation that the member takes part in, also those without a row in the list. */
function placesOf(data: Data, me: Member): Place[] {
  // A private conversation is listed only when it is already stored under the key of both members,
  // so people who never talked are left out. Groups need just the membership.
  const peers = data.members.filter(peer => peer !== me && data.conversations[privateKey(me.uid, peer.uid)])
  const groups = data.groups.filter(group => group.members.some(member => member.uid === me.uid))
  return [
    ...peers.map(peer => enter(data, me, 'normal', peer.uid)),
    ...groups.map(group => enter(data, me, 'group', group.id)),
  ]
}

function dialogRow(data: Data, place: Place): DialogRow {
  const { me, type, cid, side } = place
  // The conversation may be empty. Then the text is blank and the time and message id are 0, which
  // puts the row at the end of its part of the list.
  const last = messagesOf(place).at(-1)
  const sender = last && findMember(data, last.uid)
  return {
    cid,
    type,
    title: titleOf(data, place),
    avatar: place.type === 'group' ? place.group.pic : place.peer.avatar,
    nicknametext: type === 'group' && sender ? `${sender === me ? '我' : nameFor(data, me, sender, place.group)}：` : '',
    message: last ? preview(last) : '',
    muted: Number(side.muted),
    noread: unreadOf(place).length,
    istop: Number(side.pinned),
    is_s: 0,
    is_operator: 0,
    tags: place.group?.tags ?? '',
    addtime: last?.addtime ?? 0,
    dateline: last?.addtime ?? 0,
    datetime: '',
    url: `dialog/index?cid=${cid}&type=${type}`,
    last_message_id: last?.id ?? 0,
  }
}

function dialogRows(data: Data, me: Member): DialogRow[] {
  // A deleted conversation stays hidden until a newer message arrives: after deletion at message
  // 42 it shows again from message 43. Pinned rows come first, and within each part the latest
  // message decides.
  return placesOf(data, me)
    .filter(({ conversation, side }) => newestId(conversation) > side.removed)
    .map(place => dialogRow(data, place))
    .sort((a, b) => b.istop - a.istop || b.addtime - a.addtime)
}

/**
 * Muted rows add nothing: rows with 3, 5 (muted) and 2 unread messages give 5.
 */
const countUnread = (rows: DialogRow[]) => rows.reduce((sum, row) => sum + (row.muted ? 0 : row.noread), 0)

export const homeRoutes: Routes = {
  appmain(call) {
    // Unlike the public pages, the start page needs a member, since the redirect, the badge and
    // the settings all depend on who asks.
    const member = signedIn(call)
    return {
      title: 'Orvane',
      redirect: pendingStep(member),
      mainnavs: tabs,
      noreads: countUnread(dialogRows(call.data, member)),
      newfriends: 0,
      groupapplys: 0,
      navkey: 'dialogs',
      switchs: { credit: true, square: true, album: true, albumpost: true, group: true, groupentry: true, search: 0, mergeContact: false, contactsVirtualList: false, botSub: true },
      upgradevip: 0,
      userid: 'Orvane号',
      userinfo: {
        uid: member.uid,
        nickname: member.nickname,
        avatar: member.avatar,
        userid: member.userid,
        grouptitle: '普通会员',
        groupid: member.groupid,
        msn: member.msn,
        wechat_qrcode: member.wechat_qrcode,
      },
      userset: member.settings,
      shareinfo: { title: 'Orvane', desc: '和朋友随时聊天', cover: staticUrl('logo.svg'), url: '' },
      chatlistNotice: null,
      releasedate: call.data.site.releasedate,
    }
  },

  appmaindialogs(call) {
    const dialogs = dialogRows(call.data, signedIn(call))
    return { dialogs, noreads: countUnread(dialogs) }
  },

  'dialog.settop': (call) => {
    // Flips the current state instead of taking a wanted one, so sending the same request twice
    // restores the first state.
    const { side } = placeOf(call)
    side.pinned = !side.pinned
    return success(side.pinned ? '已置顶' : '已取消置顶')
  },

  'dialog.rmdialog': (call) => {
    const { side, conversation } = placeOf(call)
    // Stores the newest message id as a mark and keeps the messages themselves. Unpinning as well
    // keeps the conversation from coming back at the top when a new message arrives.
    side.removed = newestId(conversation)
    side.pinned = false
    return success('已删除')
  },

  'jpush.client': (call) => {
    const { uid } = signedIn(call)
    const clientid = text(call.params.clientid)
    // Accepts 1 to 128 letters, digits, underscores or hyphens, so an empty id is refused too.
    if (!/^[\w-]{1,128}$/.test(clientid))
      throw new Refusal('参数错误')
    registerPhone(call.data, uid, clientid)
    return success('已登记')
  },
}
