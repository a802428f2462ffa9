import type { SigninPageData } from './signin.dto'

const emptyPage: SigninPageData = {
  user: { nickname: '', avatar: '', mobile: '' },
  sign: { today_credit: 0, tomorrow_credit: 0, continuous_days: 0, unit: '' },
  credit_name: '',
  balance: 0,
  ad: { daily_count: 10, tier_total: 100, reward_per: 25, today_watched: 0, reward_adpids: [], multi_blocked: 0, require_realname: 0, realname_verified: 0, rest_remaining_seconds: 0 },
  benefits: [],
  rules_text: '',
  auto_place_sign: { available: false, signed: false, threshold: 0, max_times: 0, expected_contacts: 0 },
}

/** Merges a reply into the page. The user, the sign-in and the videos stay as they were if the reply omits them. */
export const applyPageData = (given: Partial<SigninPageData>, { user, sign, ad } = emptyPage): SigninPageData => ({
  ...emptyPage,
  user,
  sign,
  ...given,
  ad: given.ad ? { ...given.ad, reward_adpids: given.ad.reward_adpids.filter(Boolean) } : ad,
})
