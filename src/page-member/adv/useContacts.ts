/*
 * Supplies the feed with one recommended contact per call and opens a contact that the member
 * taps. Advertiser cards come first; the first call that yields none switches this instance to
 * paid public contacts for good. Both sources are turned into the same shape, so the feed needs no
 * case for each. The list of shown advertisers, the switch and the set of opened contacts live as
 * long as one use of the composable, and its signal ends requests when the page closes.
 */
import type { AdvertiserCard, AdvertiserSlot } from '@/components/adverts/AdvertiserRow/advertiserRow.dto'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'
import type { PublicExposure } from './adv.dto'
import { askRewardAd, postRewardAd } from './api'

const MAX_EXCLUDED = 100
const NO_DESCRIPTION = '点击查看名片'

/** A contact that the feed recommends. */
export interface ExposureContact {
  source: 'advertiser' | 'public'
  uid: number
  avatar: string
  nickname: string
  desc: string
  add_reward: boolean
  wechat_qrcode: string
  order_id: number
  pool_member_id: number
}

/**
 * Fills the gaps of either source. Texts use || so that an empty description also gets the
 * default, while numbers and flags use ?? and keep 0 and false.
 */
const contactOf = (source: ExposureContact['source'], uid: number, known: Partial<ExposureContact>): ExposureContact => ({
  source,
  uid,
  avatar: known.avatar || '',
  nickname: known.nickname || '',
  desc: known.desc || NO_DESCRIPTION,
  add_reward: known.add_reward ?? false,
  wechat_qrcode: known.wechat_qrcode || '',
  order_id: known.order_id ?? 0,
  pool_member_id: known.pool_member_id ?? 0,
})

/** Loads contacts for the feed: advertisers while there are any, then members who pay to be shown. */
export function useContacts(signal: AbortSignal) {
  let advShownUids: number[] = []
  let advDailyExhausted = false
  const publicClickGuard = new Set<string>()

  async function advertiserCard(): Promise<AdvertiserCard | undefined> {
    try {
      const reply = await core.get<ServerReply>('advertiser.advDailyAdSlot', { exclude: advShownUids.join(',') }, { quiet: true, signal })
      if (isRefused(reply))
        return
      const { visible, card } = nestedPayloadOf<AdvertiserSlot>(reply)
      return visible && card ? card : undefined
    }
    catch (error) {
      // A failed call counts as no card, so the feed goes on with public contacts; other errors
      // are passed on.
      if (!(error instanceof CallFailed))
        throw error
    }
  }

  async function fetchAdvertiserExposureCard(): Promise<ExposureContact | undefined> {
    const card = await advertiserCard()
    if (!card?.uid)
      return
    const { uid } = card
    // Keeps the newest 100 uids, which the next request excludes. With the 101st, the oldest drops
    // out and is no longer excluded.
    advShownUids = [...advShownUids, uid].slice(-MAX_EXCLUDED)
    const { avatar, nickname, introduction, add_reward, wechat_qrcode, pool_member_id } = card
    return contactOf('advertiser', uid, { avatar, nickname, desc: introduction, add_reward, wechat_qrcode, pool_member_id })
  }

  async function fetchPublicExposureContact(): Promise<ExposureContact | undefined> {
    const answer = await askRewardAd<PublicExposure>('getPublicExposureContact', {}, { quiet: true, signal })
    const { has_contact, contact, order_id, pool_member_id } = answer?.payload ?? {}
    if (!answer || answer.refusal || has_contact !== 1 || !contact)
      return
    const { avatar, nickname, desc } = contact
    return contactOf('public', contact.uid, { avatar, nickname, desc, order_id, pool_member_id })
  }

  async function nextContact(): Promise<ExposureContact | undefined> {
    const advertiser = advDailyExhausted ? undefined : await fetchAdvertiserExposureCard()
    // Also true after a refusal or a failed call, and it stays true because later calls skip the
    // advertisers.
    advDailyExhausted = !advertiser
    // The advertiser request may have ended because the page closed, so no second request is
    // started then.
    return advertiser ?? (signal.aborted ? undefined : fetchPublicExposureContact())
  }

  /** Opens a contact, only once, so that its click is counted once. */
  function onPublicContactClick({ source, uid, order_id, pool_member_id, wechat_qrcode }: ExposureContact) {
    // Order 12 without a pool member, for uid 7, gives "public_12_0_7". The same person under
    // another order has another key and can be opened too.
    const key = [source, order_id, pool_member_id, uid].join('_')
    if (!uid || publicClickGuard.has(key))
      return
    publicClickGuard.add(key)
    if (pool_member_id > 0 || order_id > 0)
      void postRewardAd('publicExposureClick', { order_id, pool_member_id })
    if (source === 'public')
      core.navito('recommend/personal', { uid })
    else if (wechat_qrcode)
      core.navito('member/qrcode', { uid, qrcode: encodeURIComponent(wechat_qrcode) })
    else
      core.navito('member/index', { fp: 'adv', uid })
  }

  return { nextContact, onPublicContactClick }
}
