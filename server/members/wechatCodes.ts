import { sql } from 'drizzle-orm'
import type { Data } from '../base/database'
import { contactPermissions } from '../data/contacts'
import type { Member } from '../data/members'
import { findFriendship } from '../data/relations'

/** Whether the viewer has received the member's WeChat code as a card, sent by the member or one of their friends. */
function hasReceivedCard(data: Data, viewer: number, uid: number): boolean {
  const link = `member/qrcode?uid=${uid}&`
  return data.db.get(sql`
    SELECT 1 FROM sides JOIN messages ON messages.key = sides.key
    WHERE sides.uid = ${viewer} AND messages.uid IN (SELECT ${uid} UNION SELECT fuid FROM friendships WHERE uid = ${uid})
      AND messages.special IS NOT NULL AND instr(json_extract(messages.special, '$.value.page') || '&', ${link}) > 0
    LIMIT 1`) !== undefined
}

/** Whether the viewer may see a member's WeChat code: friends, and members who were given it. */
export function maySeeWechatCode(data: Data, viewer: Member | undefined, { uid, wechat_qrcode }: Member): boolean {
  if (!viewer || !wechat_qrcode)
    return false
  return viewer.uid === uid
    || findFriendship(data, uid, viewer.uid) !== undefined
    || data.find(contactPermissions, { uid, fuid: viewer.uid, kind: 'wechat' }) !== undefined
    || hasReceivedCard(data, viewer.uid, uid)
}
