/*
 * Turns the plan's configuration into terms and tells from them what stands between the member and
 * joining. `configOf` merges and shapes the raw reply, and `readTerms` trims its texts and fills
 * in defaults. `noticeOf` and `joinError` then each return the first matching message, in an order
 * of their own. Nothing here calls the server or keeps state.
 */
import { shapeOf } from '@/core/shapes'
import { isRecord } from '@/shared/values'
import type { PlanConfig } from '../recommend.dto'
import { type PlanPicture, readPictures } from './pictures'

/** The conditions for joining the plan. */
export interface PlanTerms {
  price: number
  /** -1 if unknown */
  balance: number
  pointsName: string
  isAllowed: boolean
  isMember: boolean
  isVerified: boolean
  needsVerification: boolean
  needsUpgrade: boolean
  levelName: string
  levelHint: string
  grantsLevel: boolean
  agreement?: { title: string, url: string }
  rule: string
  isRuleHtml: boolean
  pictures: PlanPicture[]
}

/**
 * Spreading a text would add its characters as fields, so anything but a record counts as empty.
 */
const fieldsOf = (value: unknown) => isRecord(value) ? value : {}

/** Servers send the configuration in either field, or parts of it in both. */
export function configOf({ data, redirect }: { data?: unknown, redirect?: unknown }): PlanConfig {
  // `redirect` is spread last, so it wins wherever both have a field, even with an empty value.
  return shapeOf<PlanConfig>().take({ ...fieldsOf(data), ...fieldsOf(redirect) })
}

export function readTerms(config: PlanConfig): PlanTerms {
  // The defaults apply only to absent fields: a balance of 0 stays 0, and a false requirement
  // stays false.
  const { user_points = -1, cardpool_require_realname = true } = config
  // Blank texts become empty, and unless both remain there is no agreement to ask for.
  const [title, url] = [config.join_agreement_name.trim(), config.join_agreement_url.trim()]
  // It counts as HTML if a letter directly follows a "<" and a ">" comes later, even on another
  // line; "1 < 2" stays plain text.
  const rule = config.join_rule_desc.trim()
  return {
    price: Math.trunc(config.card_points),
    balance: Math.trunc(user_points),
    pointsName: config.points_name || '福袋',
    isAllowed: config.allow_card_pool,
    isMember: config.in_card_pool,
    isVerified: config.authenticated,
    needsVerification: cardpool_require_realname,
    needsUpgrade: config.member_upgrade_required,
    levelName: config.current_group_title.trim(),
    levelHint: config.cardpool_level_hint.trim(),
    grantsLevel: config.cardpool_auto_grant,
    agreement: title && url ? { title, url } : undefined,
    rule,
    isRuleHtml: /<[a-z][^]*>/i.test(rule),
    pictures: readPictures(config.plan_advs),
  }
}

const verifyFirst = '加入名片池需要先完成实名认证'
const levelError = ({ needsUpgrade, levelHint }: PlanTerms) => needsUpgrade ? levelHint || '请先升级会员等级' : '您的会员等级不允许加入名片池'

/** The notice that shows when the page has loaded. */
export function noticeOf(terms: PlanTerms): { text: string, type?: string } | undefined {
  // Membership comes before permission here, unlike in `joinError`, so a member whose level
  // doesn't allow joining still sees the success notice.
  if (terms.needsVerification && !terms.isVerified)
    return { text: verifyFirst }
  if (terms.isMember)
    return { text: '您已经加入名片池', type: 'success' }
  return terms.isAllowed ? undefined : { text: levelError(terms) }
}

/** Why the member can't join; empty if they can. */
export function joinError(terms: PlanTerms, hasAgreed: boolean): string {
  const { price, balance, pointsName, agreement } = terms
  if (terms.needsVerification && !terms.isVerified)
    return verifyFirst
  if (!terms.isAllowed)
    return levelError(terms)
  if (terms.isMember)
    return '您已经加入名片池，无需重复申请'
  // A price of 0 needs no balance, not even a known one. With a price of 10, the unknown balance
  // -1 is too low and is shown as 0.
  if (price > 0 && balance < price)
    return `您的${pointsName}不足，需要${price}${pointsName}，当前仅有${Math.max(0, balance)}${pointsName}`
  return agreement && !hasAgreed ? '请先阅读并同意用户注册协议' : ''
}
