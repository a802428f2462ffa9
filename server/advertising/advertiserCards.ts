import { and, eq, gt, inArray, ne, notInArray, or, sql } from 'drizzle-orm'
import type { AdvertiserCard, AdvertiserSlot } from '../../src/components/adverts/AdvertiserRow/advertiserRow.dto'
import type { Data } from '../base/database'
import { adverts } from '../data/advertising'
import type { Member } from '../data/members'
import { members, whereActive } from '../data/members'
import { blockedOrBlocking } from '../data/relations'
import { siteOf } from '../data/site'
import { placedMembers } from '../rewards/autoPlacement'
import type { Call } from '../routing'
import { signedIn } from '../routing'
import { offersReward } from './addRewards'
import { Impressions } from './impressions'
import { nodesOf } from './nodes'

/** Adverts with paid impressions left. */
const isOpen = gt(adverts.exposure, adverts.shown)

/** Members whose card is advertised to the viewer. */
export function advertisersFor(data: Data, viewer: number): Member[] {
  const open = data.db.select({ uid: adverts.uid }).from(adverts).where(isOpen)
  return data.db.select().from(members)
    .where(and(or(inArray(members.uid, open), inArray(members.uid, placedMembers(data))), ne(members.uid, viewer), whereActive, notInArray(members.uid, blockedOrBlocking(data, viewer))))
    .orderBy(members.uid).all()
}

/** The card includes the WeChat QR code only if the viewer is rewarded for adding the advertiser. */
export function advertiserCardOf(data: Data, viewer: number, member: Member): AdvertiserCard {
  const { uid, avatar, nickname, bio, wechat_qrcode } = member
  const isRewarded = offersReward(data, viewer, member)
  return { uid, avatar, nickname, introduction: bio, add_reward: isRewarded, wechat_qrcode: isRewarded ? wechat_qrcode : '' }
}

/** The next card of an advert slot that isn't among the `seen` uids. It uses up a paid impression. */
export function nextAdvertiserCard(call: Call, seen: number[]): AdvertiserSlot {
  const { data } = call
  const viewer = signedIn(call).uid
  const visible = siteOf(data).adverts
  const member = visible ? advertisersFor(data, viewer).find(({ uid }) => !seen.includes(uid)) : undefined
  if (!member)
    return { visible }
  const oldest = data.db.select({ id: adverts.id, node: adverts.node }).from(adverts).where(and(eq(adverts.uid, member.uid), isOpen)).orderBy(adverts.id).get()
  if (oldest && call.use(Impressions).record(call, 'advert', [member.uid]).length)
    data.db.update(adverts).set({ shown: sql`${adverts.shown} + 1` }).where(eq(adverts.id, oldest.id)).run()
  return { visible, card: { ...advertiserCardOf(data, viewer, member), pool_member_id: oldest?.node || nodesOf(data, member.uid)[0]?.id } }
}
