/*
 * Turns a reply that may lack parts or hold wrong types into complete page data. Numbers are
 * converted, with 0 for what isn't a number, and lists that aren't arrays become empty. Only the
 * user, the sign-in and the videos fall back to the data shown before; the other parts return to
 * their empty values.
 */
import { isRecord } from '@/core/values'
import type { RewardAdSettings, SigninPageData } from './record'

/** What a site sends: it may leave out any part. */
export type GivenPage = { [Part in keyof SigninPageData]?: SigninPageData[Part] extends unknown[] ? SigninPageData[Part] : Partial<SigninPageData[Part]> }

/**
 * The keys also decide which numbers `videosIn` reads from a reply, so a field that isn't listed
 * here wouldn't reach the page.
 */
const noVideos = { daily_count: 0, tier_total: 0, reward_per: 0, today_watched: 0, multi_blocked: 0, require_realname: 0, realname_verified: 0, rest_remaining_seconds: 0 }
const noOffer = { available: false, signed: false, threshold: 0, max_times: 0, expected_contacts: 0 }

/**
 * The 10, 100 and 25 hold only until a reply brings `ad`: an empty `ad` gives a `daily_count` of
 * 0, not 10.
 */
const before: SigninPageData = {
  user: { nickname: '', avatar: '', mobile: '' },
  sign: { today_credit: 0, tomorrow_credit: 0, continuous_days: 0, unit: '' },
  credit_name: '',
  balance: 0,
  ad: { ...noVideos, daily_count: 10, tier_total: 100, reward_per: 25, reward_adpids: [] },
  benefits: [],
  rules_text: '',
  auto_place_sign: noOffer,
}

function videosIn(ad: Partial<RewardAdSettings>): RewardAdSettings {
  const numbers = Object.keys(noVideos).map(name => [name, Number(ad[name as keyof typeof noVideos]) || 0])
  const units = Array.isArray(ad.reward_adpids) ? ad.reward_adpids : []
  // Units become text before the empty ones are dropped: ['', 7, null] gives ['7'].
  return { ...Object.fromEntries(numbers) as typeof noVideos, reward_adpids: units.map(unit => String(unit ?? '')).filter(Boolean) }
}

/** The page after a reply. Whose it is, the sign-in and the videos stay as they are shown when it doesn't speak of them. */
export function applyPageData({ user, sign, ad, benefits, rules_text, ...given }: GivenPage, shown = before): SigninPageData {
  return {
    user: user ? { ...before.user, ...user } : shown.user,
    sign: sign ? { ...before.sign, ...sign } : shown.sign,
    credit_name: String(given.credit_name ?? ''),
    balance: Number(given.balance) || 0,
    ad: ad ? videosIn(ad) : shown.ad,
    benefits: Array.isArray(benefits) ? benefits : [],
    rules_text: String(rules_text ?? ''),
    auto_place_sign: isRecord(given.auto_place_sign) ? { ...noOffer, ...given.auto_place_sign } : noOffer,
  }
}
