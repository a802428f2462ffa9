import type { Limit } from '../base/rateLimiter'
import type { Services } from '../base/services'
import type { Member } from '../data/members'
import { RateLimiter } from '../base/rateLimiter'
import { Refusal } from '../routing'

/** For calls that ring, write, cost the server something or tell about people: far more than anybody does by hand. */
const ofMembers: Record<string, Limit> = {
  'attach/upload': { most: 1000, minutes: 60 },
  'dialog/location': { most: 600, minutes: 1 },
  'dialog/postchat': { most: 600, minutes: 1 },
  'dialog/shareweb': { most: 600, minutes: 1 },
  'member/makefriend': { most: 200, minutes: 60 },
  'operator/invite': { most: 100, minutes: 60 },
  'operator/lookupUser': { most: 60, minutes: 60 },
  'operator/recommendOperator': { most: 100, minutes: 60 },
  'report/post': { most: 30, minutes: 60 },
  'trtc/video': { most: 20, minutes: 10 },
  'trtc/voice': { most: 20, minutes: 10 },
}

/** For all others from one address: behind it there may be a whole office. */
const ofAddresses: Record<string, Limit> = {
  'attach/upload': { most: 20, minutes: 60 },
  'auth/code': { most: 60, minutes: 10 },
  'auth/getavatar': { most: 100, minutes: 10 },
  'auth/register': { most: 100, minutes: 10 },
  'robot/postchat': { most: 200, minutes: 10 },
}

/** Throws when a member, or an address, does something too often. */
export function checkPace(use: Services['use'], route: string, member: Member | undefined, address: string) {
  const own = member && ofMembers[route]
  const limit = own ?? ofAddresses[route]
  if (limit && !use(RateLimiter).allow(`${route} ${own ? member.uid : address}`, limit))
    throw new Refusal('操作过于频繁，请稍后再试')
}
