import type { FriendListReply } from '../../src/core/friends'
import type { Routes } from '../routing'
import { and, eq } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { changeSide, enter } from '../conversations'
import { members } from '../data/members'
import { blocks, friendships } from '../data/relations'
import { signedIn, success, whole } from '../routing'

/** Names that don't begin with a Latin letter stand together after Z. */
function letterOf(name: string): string {
  const first = name.charAt(0).toUpperCase()
  return /[A-Z]/.test(first) ? first : '#'
}

const order = (letter: string) => letter === '#' ? '[' : letter

const back = alias(blocks, 'back')

export const friendRoutes: Routes = {
  friend(call): FriendListReply {
    const { uid } = signedIn(call)
    const rows = call.data.db
      .select({ fuid: friendships.fuid, nickname: members.nickname, remark: friendships.remark, avatar: members.avatar, blocked: blocks.uid, blockedMe: back.uid })
      .from(friendships)
      .innerJoin(members, eq(members.uid, friendships.fuid))
      .leftJoin(blocks, and(eq(blocks.uid, uid), eq(blocks.fuid, friendships.fuid)))
      .leftJoin(back, and(eq(back.uid, friendships.fuid), eq(back.fuid, uid)))
      .where(eq(friendships.uid, uid))
      .all()
      .map(({ blocked, blockedMe, ...row }) => ({ ...row, remark: row.remark || row.nickname, is_blocked: Number(blocked !== null), blocked_me: Number(blockedMe !== null) }))
    const letters = [...new Set(rows.map(row => letterOf(row.remark)))].sort((a, b) => order(a) < order(b) ? -1 : 1)
    return {
      data: letters.map(letter => ({ letter, list: rows.filter(row => letterOf(row.remark) === letter) })),
      totals: rows.length,
    }
  },

  'friend/setMuted'(call) {
    const place = enter(call.data, signedIn(call), 'normal', whole(call.params.uid))
    const muted = whole(call.params.muted) === 1
    changeSide(call.data, place, { muted })
    return success(muted ? '已开启免打扰' : '已关闭免打扰')
  },
}
