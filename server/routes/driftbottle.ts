/*
 * Serves the drift bottle pages: the board or the member's account page, throwing and picking, the
 * two paged lists, deletion and the saving of wishes. Only the board answers visitors; the other
 * handlers pass through signedIn first. Throwing, picking and wishes are handed to
 * discovery/driftBottles together with the whole call, while deletion marks rows in the tables
 * directly.
 */
import type { BottleAccount, BottlePage, DriftBottleBoard, LoggedBottle, ThrownBottle } from '../../src/pages/driftbottle/driftbottle.dto'
import { staticUrl } from '../base/addresses'
import { bottlePicks, bottles } from '../data/driftBottles'
import { bottlePage, countPicked, countThrown, bottleLimits, pickBottle, pickedBottles, saveWishes, throwBottle, thrownBottles, bottlesUsedToday, wishesOf } from '../discovery/driftBottles'
import { isVip } from '../members/memberGroups'
import type { Routes } from '../routing'
import { Refusal, signedIn, success, whole } from '../routing'

const advert = { type: 'text', content: '<p style="text-align:center">想认识更多有趣的人？<a href="commission/crowd">看看优质人脉</a></p>', pic: '', url: '' }

export const routes: Routes = {
  /** Open to visitors as well. */
  driftbottle({ data, member, params }): DriftBottleBoard | BottleAccount {
    // A visitor counts as a free member, so the adverts and upgradevip 1 go to visitors too.
    const isFree = !member || !isVip(member)
    const board = {
      title: '漂流瓶',
      bg: staticUrl('driftbottle.svg'),
      ...bottleLimits,
      ...member ? bottlesUsedToday(data, member.uid) : { sendnummy: 0, getnummy: 0 },
      driftbottleHome: isFree ? [advert] : [],
      driftbottlePlp: isFree ? [advert] : [],
      upgradevip: Number(isFree),
    }
    // The account page needs both a member and isTotal 1. A visitor who asks for it gets the plain
    // board instead of a refusal.
    if (!member || whole(params.isTotal) !== 1)
      return board
    const { uid, avatar, nickname, bio, gender } = member
    return {
      ...board,
      title: '我的漂流瓶',
      totalmy: countThrown(data, uid),
      totallog: countPicked(data, uid),
      member: { avatar, username: nickname, bio, gender, driftbottledata: wishesOf(data, uid) },
    }
  },

  'driftbottle/index/post'(call) {
    throwBottle(call, signedIn(call))
    return success('漂流瓶已投入大海')
  },

  'driftbottle/index/fish': call => pickBottle(call, signedIn(call)),

  'driftbottle/index/myPlp'(call): BottlePage<ThrownBottle> {
    const { uid } = signedIn(call)
    // The total and the callback must count and list the same member's bottles, otherwise the
    // pages would not match the total.
    return bottlePage(call, countThrown(call.data, uid), (limit, offset) => thrownBottles(call.data, uid, limit, offset))
  },

  'driftbottle/index/myLog'(call): BottlePage<LoggedBottle> {
    const { uid } = signedIn(call)
    return bottlePage(call, countPicked(call.data, uid), (limit, offset) => pickedBottles(call.data, uid, limit, offset))
  },

  'driftbottle/index/del'(call) {
    // With uid and deleted in the condition, another member's bottle or one already deleted
    // matches no row and is answered as not existing.
    const mine = { id: whole(call.params.id), uid: signedIn(call).uid, deleted: false }
    const isGone = call.data.change(call.params.type === 'log' ? bottlePicks : bottles, mine, { deleted: true })
    return isGone ? success('已删除') : new Refusal('漂流瓶不存在')
  },

  'driftbottle/index/postSet'(call) {
    saveWishes(call, signedIn(call))
    return success('设置成功')
  },
}
