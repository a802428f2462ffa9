import type { BotInfo } from '../../src/page-member/bot/bot.dto'
import type { Data } from '../base/database'
import { DAY, now } from '../base/dates'
import { assistantFeatures, assistantOf, isAssisted } from '../data/assistant'
import { findGroup, isManager } from '../data/groups'
import type { Member } from '../data/members'
import { activeMember } from '../data/members'
import { TICKETS_PER_FRIEND } from '../groups/joining/friends'
import type { Call } from '../routing'
import { Refusal, signedIn, text, whole } from '../routing'

export const assistantLimits = { max_order_amount: 1000, friend_remark_word_max: 6, auto_force_join_cost: TICKETS_PER_FRIEND, keyword_per_scope: 50, keyword_max_len: 64, reply_max_len: 500 }

const MAX_HELLO_LENGTH = 200

/** Prices in cents by level, and the duration in days. */
export const plans = {
  monthly: { basic: 1990, days: 31 },
  yearly: { basic: 9900, pro: 19_900, days: 365 },
}

/** How many courses an assistant relays, and to how many groups each; 0 for no limit. */
const relayQuotas = { basic: { course: 3, group: 3 }, pro: { course: 0, group: 20 } }

export const planOf = (data: Data, uid: number) => (assistantOf(data, uid)?.proUntil ?? 0) > now() ? 'pro' : 'basic'
export const relayQuotaOf = (data: Data, uid: number) => relayQuotas[planOf(data, uid)]

/** Settings of features that the member hasn't configured. */
const defaultConfig: Record<string, Record<string, string | number>> = {
  p_hello: { hello_text: '你好，欢迎认识我！' },
  p_friend_remark: { remark_word: 'Orvane' },
  p_order: { max_order_amount: 100 },
}

export const features = ['p_redpacket', 'p_order', 'p_keyword', 'p_auto_accept', 'p_hello', 'p_pullgroup', 'p_friend_remark', 'g_redpacket', 'g_keyword', 'auto_course']

/** The signed-in member; throws unless they subscribe to the assistant. */
export function subscriberOf(call: Call): Member {
  const me = signedIn(call)
  if (!isAssisted(call.data, me.uid))
    throw new Refusal('请先订阅 Orvane AI')
  return me
}

/** The id of a group; throws unless the member founded or manages it. 0 stands for no group. */
export function managedGroupId(data: Data, uid: number, value: unknown): number {
  const gid = whole(value)
  const group = gid ? findGroup(data, gid) : undefined
  if (gid && (!group || !isManager(data, group, uid)))
    throw new Refusal('只能选择您创建或管理的群')
  return gid
}

type Reader = (value: unknown, data: Data, uid: number) => string | number

function limitedText(most: number, name: string): Reader {
  return (value) => {
    if (!text(value) || text(value).length > most)
      throw new Refusal(`${name}长度需 1-${most}`)
    return String(value)
  }
}

/** Validators of all settings, by feature and name. */
export const settings: Record<string, Record<string, Reader>> = {
  p_order: {
    max_order_amount(value) {
      const amount = Number(value)
      if (!(amount > 0) || amount > assistantLimits.max_order_amount)
        throw new Refusal(`金额不能超过 ${assistantLimits.max_order_amount} 元`)
      return amount
    },
  },
  p_hello: { hello_text: limitedText(MAX_HELLO_LENGTH, '文案') },
  p_friend_remark: { remark_word: limitedText(assistantLimits.friend_remark_word_max, '指定词') },
  p_pullgroup: { target_gid: (value, data, uid) => managedGroupId(data, uid, value), force_join_gid: (value, data, uid) => managedGroupId(data, uid, value) },
}

/** The settings of a feature; undefined if it is off or not paid for, or the member is not active. */
export function activeConfig(data: Data, uid: number, feature: string): Record<string, string | number> | undefined {
  const row = data.find(assistantFeatures, { uid, feature, enabled: true })
  return row && isAssisted(data, uid) && activeMember(data, uid) ? { ...defaultConfig[feature], ...row.config } : undefined
}

/** Changes the given settings of a feature; the others stay as they are. */
export function configure(data: Data, uid: number, feature: string, given: Record<string, unknown>) {
  const readers = Object.hasOwn(settings, feature) ? settings[feature]! : undefined
  if (!readers)
    throw new Refusal('该功能没有设置项')
  const changes = Object.entries(readers).flatMap(([name, read]) => name in given ? [[name, read(given[name], data, uid)]] : [])
  const before = data.find(assistantFeatures, { uid, feature })
  setFeature(data, uid, feature, { config: { ...before?.config, ...Object.fromEntries(changes) } })
}

export function setFeature(data: Data, uid: number, feature: string, changes: Partial<typeof assistantFeatures.$inferSelect>) {
  data.db.insert(assistantFeatures).values({ uid, feature, ...changes }).onConflictDoUpdate({ target: [assistantFeatures.uid, assistantFeatures.feature], set: changes }).run()
}

/** in yuan */
export const pricing = { monthly: plans.monthly.basic / 100, yearly: plans.yearly.basic / 100, yearly_pro: plans.yearly.pro / 100 }

export function botInfo(data: Data, uid: number): BotInfo {
  const subscription = assistantOf(data, uid)
  const left = (subscription?.expires ?? 0) - now()
  const rows = new Map(data.rows(assistantFeatures, { uid }).map(row => [row.feature, row]))
  return {
    enabled: 1,
    subscription: {
      status: subscription ? left > 0 ? 1 : 2 : 0,
      plan: subscription?.plan ?? '',
      expires_at: subscription?.expires ?? 0,
      expires_in_days: Math.max(0, Math.floor(left / DAY)),
      auto_renew: 0,
    },
    features: Object.fromEntries(features.map(code => [code, { enabled: Number(rows.get(code)?.enabled ?? false), config: { ...defaultConfig[code], ...rows.get(code)?.config } }])),
    feature_switches: Object.fromEntries(features.map(code => [code, true])),
    pricing,
    ios_purchase_disabled: 0,
    limits: assistantLimits,
  }
}
