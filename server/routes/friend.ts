/*
 * Delivers the member's contacts in several forms and handles friend requests, name cards and
 * muting. The full list, the pages and the sync reply all read friendsOf; the sync reply sends
 * compact rows, while the others expand them on the server. Manifest and window are left to
 * contactsDirectory, which works with a revision instead of the version used for syncing. Only the
 * news, the cards and the muting write anything here.
 */
import { desc, eq } from 'drizzle-orm'
import type { FriendListReply } from '../../src/core/friends.dto'
import type { FriendNews } from '../../src/pages/friend/news/friendNews.dto'
import type { FriendCardReply } from '../../src/pages/friend/share/friendShare.dto'
import type { ContactsPageReply } from '../../src/pages/index/index/contacts/contacts.dto'
import type { ContactRow } from '../../src/shared/contactsCompact'
import { expandRow, fuidsDigest, groupContactRows, normalizeLetter } from '../../src/shared/contactsCompact'
import type { ContactsSyncReply } from '../../src/store/contacts/contacts.dto'
import type { ContactsManifest, ContactsRefusal, ContactsWindow } from '../../src/store/contactsDirectory/contactsDirectory.dto'
import type { Data } from '../base/database'
import { changeParticipant, checkMayPost, conversationOf, openConversation } from '../chat/conversations'
import { memberCard } from '../chat/linkCards'
import { sendMessage } from '../chat/messages'
import { findMember, members } from '../data/members'
import { findFriendship, friendRequests, friendships } from '../data/relations'
import { changedSince, compactRow, contactsVersion, countsByLetter, type Friend, friendsOf, friendUids } from '../members/contacts'
import { manifestFor, windowFor } from '../members/contactsDirectory'
import { labelsByFriend, labelsOf } from '../members/friendLabels'
import type { Call, Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

/** The first page always has this size; the app chooses that of the following ones. */
const FIRST_PAGE_SIZE = 50
const MAX_REQUESTS = 100

/**
 * The numbers by which the reply expresses the states of a request; a new state needs an entry
 * here too.
 */
const statuses = { waiting: 2, accepted: 1, refused: 0 }

/**
 * Goes through the compact form on purpose: the row is then the same as one expanded from a synced
 * compact row.
 */
const contactRow = (friend: Friend): ContactRow => expandRow(compactRow(friend))
const lettersOf = (data: Data, uid: number) => countsByLetter(data, uid).map(({ letter }) => letter)

function sendCard(call: Call) {
  const { data, params } = call
  const me = signedIn(call)
  const conversation = conversationOf(call)
  // Checked before the person is looked up, so whoever may not post here learns nothing about the
  // card.
  checkMayPost(data, conversation)
  const person = findMember(data, whole(params.uid))
  // Members may share their own card, for which there is no friendship to find. An unknown uid
  // gets the same refusal as somebody who is not a friend.
  if (!person || (person.uid !== me.uid && !findFriendship(data, me.uid, person.uid)))
    throw new Refusal('只能分享好友的名片')
  const isWechat = text(params.mode) === 'wechat'
  // Only the WeChat card needs the QR code; the ordinary one can be sent without it.
  if (isWechat && !person.wechat_qrcode)
    throw new Refusal(person.uid === me.uid ? '您还没有上传微信二维码' : '对方未上传微信二维码')
  sendMessage(data, conversation, memberCard(person, isWechat, me))
  return success('分享成功', { redirect: 'back' })
}

export const routes: Routes = {
  friend(call): FriendListReply {
    const rows = friendsOf(call.data, signedIn(call).uid).all().map(contactRow)
    return { data: groupContactRows(rows), totals: rows.length }
  },

  'friend/contacts_sync'(call): ContactsSyncReply {
    const { data, params } = call
    const { uid } = signedIn(call)
    const ver = contactsVersion(data, uid)
    const since = whole(params.since)
    const fuids = friendUids(data, uid)
    // Part of each reply. The digest covers the uids of all friends, not just the changed ones, so
    // a phone can compare its whole list. A delta also carries all fuids, because the changed rows
    // come from present friends and cannot show who is gone.
    const known = { ok: true, ver, total: fuids.length, digest: fuidsDigest(fuids) }
    // Nothing is sent if both version and digest agree. With ver 8, a phone at 8 with the same
    // digest is unchanged, and one at 5 gets the rows changed since 5.
    if (text(params.mode) === 'delta' && since === ver && text(params.digest) === known.digest)
      return { ...known, mode: 'delta', unchanged: true }
    // A phone with this version but another digest gets the whole list.
    if (text(params.mode) === 'delta' && since > 0 && since < ver)
      return { ...known, mode: 'delta', fuids, changed: friendsOf(data, uid, changedSince(since)).all().map(compactRow) }
    // Also reached if since is 0 or lies above the current version, where no difference can be
    // given.
    return { ...known, mode: 'snapshot', letters: lettersOf(data, uid), rows: friendsOf(data, uid).all().map(compactRow) }
  },

  'friend/contacts_page'(call): ContactsPageReply {
    const { data, params } = call
    const { uid } = signedIn(call)
    const page = whole(params.page)
    // A missing pagesize falls back to 50, and larger ones are cut to 200. The app has to keep the
    // size the same for all following pages, since the start is calculated from it.
    const size = page > 1 ? Math.min(200, Math.max(1, whole(params.pagesize) || FIRST_PAGE_SIZE)) : FIRST_PAGE_SIZE
    // The first page is counted apart because its size may differ. Page 2 starts at 50; page 3
    // with a size of 100 starts at 50 + 1 * 100 = 150. Page 0 is treated like page 1.
    const start = page > 1 ? FIRST_PAGE_SIZE + (page - 2) * size : 0
    return { total: data.count(friendships, { uid }), list: friendsOf(data, uid).limit(size).offset(start).all().map(contactRow), letters: lettersOf(data, uid) }
  },

  'friend/contacts_manifest': (call): ContactsManifest =>
    manifestFor(call.data, signedIn(call).uid, text(call.params.known_revision)),

  'friend/contacts_window'(call): ContactsWindow | ContactsRefusal {
    const { revision, letter, limit, after_fuid, before_fuid } = call.params
    return windowFor(call.data, signedIn(call).uid, text(revision), { letter: normalizeLetter(text(letter)), limit: whole(limit), after: whole(after_fuid), before: whole(before_fuid) })
  },

  /** Marks the friend requests as seen. */
  'friend/news'(call): FriendNews {
    const { data } = call
    const { uid, userid } = signedIn(call)
    // In a request uid is the sender and fuid the receiver. The rows are read newest first, with
    // the id deciding between equal times.
    const newfriends = data.db.select({ uid: members.uid, avatar: members.avatar, nickname: members.nickname, note: friendRequests.note, state: friendRequests.state })
      .from(friendRequests).innerJoin(members, eq(members.uid, friendRequests.uid))
      .where(eq(friendRequests.fuid, uid)).orderBy(desc(friendRequests.addtime), desc(friendRequests.id)).limit(MAX_REQUESTS).all()
    return {
      title: '新的朋友',
      newfriends: newfriends.map(({ state, ...row }) => ({ ...row, fstatus: statuses[state] })),
      showuid: { title: 'Orvane号', id: userid },
      revote: data.change(friendRequests, { fuid: uid, seen: false }, { seen: true }),
    }
  },

  'friend/card'(call): unknown {
    // The same address shows the choice of friends and, by POST, sends the chosen card.
    if (call.method === 'POST')
      return sendCard(call)
    const { data } = call
    const me = signedIn(call)
    // Tells only whether there is a WeChat code, not the code itself.
    const rows = friendsOf(data, me.uid).all().map(({ fuid, letter, remark, nickname, avatar, wechat_qrcode }) => ({ fuid, letter, remark, nickname, avatar, has_wechat: wechat_qrcode !== '' }))
    return { title: '分享名片', friends: groupContactRows(rows), labels: labelsOf(data, me), friend_labels_map: labelsByFriend(data, me.uid) } satisfies FriendCardReply
  },

  'friend/setMuted'(call) {
    const conversation = openConversation(call.data, signedIn(call), 'normal', whole(call.params.uid))
    // Anything but 1 switches muting off, a missing value included.
    const muted = whole(call.params.muted) === 1
    changeParticipant(call.data, conversation, { muted })
    return success(muted ? '已开启免打扰' : '已关闭免打扰')
  },
}
