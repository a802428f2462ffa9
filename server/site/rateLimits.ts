import type { Limit } from '../base/rateLimiter'
import { RateLimiter } from '../base/rateLimiter'
import type { Services } from '../base/services'
import type { Member } from '../data/members'
import { Refusal } from '../routing'

/**
 * For members' calls that disturb others, are expensive or reveal personal data. Nobody reaches these limits by hand.
 */
const memberLimits: Record<string, Limit> = {
  'attach/upload': { max: 1000, minutes: 60 },
  'dialog/location': { max: 600, minutes: 1 },
  'dialog/postchat': { max: 600, minutes: 1 },
  'dialog/shareweb': { max: 600, minutes: 1 },
  'member/makefriend': { max: 200, minutes: 60 },
  'operator/invite': { max: 100, minutes: 60 },
  'operator/lookupUser': { max: 60, minutes: 60 },
  'operator/recommendOperator': { max: 100, minutes: 60 },
  'report/post': { max: 30, minutes: 60 },
  'trtc/video': { max: 20, minutes: 10 },
  'trtc/voice': { max: 20, minutes: 10 },
}

/** For calls without a member's limit, by IP address. Many people may share one address, such as those of an office. */
const addressLimits: Record<string, Limit> = {
  'attach/upload': { max: 20, minutes: 60 },
  'auth/code': { max: 60, minutes: 10 },
  'auth/getavatar': { max: 100, minutes: 10 },
  'auth/register': { max: 100, minutes: 10 },
  'robot/postchat': { max: 200, minutes: 10 },
}

/** Throws when a member or an address calls the route too often. */
export function checkRateLimit(use: Services['use'], route: string, member: Member | undefined, address: string) {
  const own = member && memberLimits[route]
  const limit = own ?? addressLimits[route]
  if (limit && !use(RateLimiter).allow(`${route} ${own ? member.uid : address}`, limit))
    throw new Refusal('操作过于频繁，请稍后再试')
}
