import type { Data } from '../data'
import type { Friendship } from '../data/members'
import type { Routes } from '../routing'
import { enter } from '../conversations'
import { findMember, hasBlocked } from '../data/members'
import { signedIn, success, whole } from '../routing'

/** Names that don't begin with a Latin letter stand together after Z. */
function letterOf(name: string): string {
  const first = name.charAt(0).toUpperCase()
  return /[A-Z]/.test(first) ? first : '#'
}

const order = (letter: string) => letter === '#' ? '[' : letter

function friendRow(data: Data, { uid, fuid, remark, blocked }: Friendship) {
  const friend = findMember(data, fuid)
  if (!friend)
    return []
  return [{
    fuid,
    nickname: friend.nickname,
    remark: remark || friend.nickname,
    avatar: friend.avatar,
    is_blocked: Number(blocked),
    blocked_me: Number(hasBlocked(data, fuid, uid)),
  }]
}

export const friendRoutes: Routes = {
  friend(call) {
    const { uid } = signedIn(call)
    const rows = call.data.friendships.filter(friendship => friendship.uid === uid).flatMap(friendship => friendRow(call.data, friendship))
    const letters = [...new Set(rows.map(row => letterOf(row.remark)))].sort((a, b) => order(a) < order(b) ? -1 : 1)
    return {
      data: letters.map(letter => ({ letter, list: rows.filter(row => letterOf(row.remark) === letter) })),
      totals: rows.length,
    }
  },

  'friend.setMuted': (call) => {
    const { side } = enter(call.data, signedIn(call), 'normal', whole(call.params.uid))
    side.muted = whole(call.params.muted) === 1
    return success(side.muted ? '已开启免打扰' : '已关闭免打扰')
  },
}
