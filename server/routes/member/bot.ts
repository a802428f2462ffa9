import type { BotGroup, KeywordRule } from '../../../src/page-member/bot/bot.dto'
import type { Call, Routes } from '../../routing'
import { desc, eq } from 'drizzle-orm'
import { botInfo, configure, features, limits, managedGroupId, plans, setFeature, subscriberOf } from '../../assistant/features'
import '../../assistant/automations'
import { keywordRules } from '../../data/assistant'
import { groupsWith, isFounder, isManager } from '../../data/groups'
import { createOrder } from '../../money/orders'
import { isFields, Refusal, signedIn, success, text, whole } from '../../routing'

function featureOf({ params }: Call): string {
  const feature = text(params.feature)
  if (!features.includes(feature))
    throw new Refusal('未知功能')
  return feature
}

function readGroups(value: unknown): number[] {
  try {
    const ids: unknown = JSON.parse(text(value) || '[]')
    return Array.isArray(ids) ? ids.map(whole).filter(id => id > 0) : []
  }
  catch {
    return []
  }
}

function saveRule(call: Call) {
  const { data, params } = call
  const { uid } = subscriberOf(call)
  const [keyword, reply] = [text(params.keyword), text(params.reply)]
  const id = whole(params.id)
  const scope = params.scope === 'group' ? 'group' : 'private'
  const enabled = whole(params.enabled) === 1
  const known = id ? data.find(keywordRules, { id, uid }) : undefined
  if (id && !known)
    throw new Refusal('规则不存在')
  if (!keyword || keyword.length > limits.keyword_max_len)
    throw new Refusal(`关键字长度需 1-${limits.keyword_max_len}`)
  if (!reply || reply.length > limits.reply_max_len)
    throw new Refusal(`回复长度需 1-${limits.reply_max_len}`)
  if (/https?:\/\//i.test(reply))
    throw new Refusal('回复中不允许包含 URL')
  if (enabled && !known?.enabled && data.count(keywordRules, { uid, scope, enabled: true }) >= limits.keyword_per_scope)
    throw new Refusal(`已达 ${limits.keyword_per_scope} 条上限`)
  const rule = { scope, keyword, reply, priority: whole(params.priority), enabled, ...'group_ids' in params && { groups: readGroups(params.group_ids) } } as const
  if (known)
    data.change(keywordRules, { id }, rule)
  else
    data.add(keywordRules, { uid, ...rule })
  return success('已保存')
}

export const routes: Routes = {
  'member/bot': call => botInfo(call.data, signedIn(call).uid),

  'member/bot/toggle'(call) {
    const { uid } = subscriberOf(call)
    const feature = featureOf(call)
    const enabled = whole(call.params.enabled) === 1
    setFeature(call.data, uid, feature, { enabled })
    return { feature, enabled: Number(enabled) }
  },

  'member/bot/config'(call) {
    const { uid } = subscriberOf(call)
    configure(call.data, uid, featureOf(call), isFields(call.params.config) ? call.params.config : {})
    return success('已保存')
  },

  'member/bot/purchase'(call) {
    const { data, params } = call
    const { uid } = signedIn(call)
    const plan = params.plan === 'monthly' ? 'monthly' : 'yearly'
    const level = plan === 'yearly' && params.plan_level === 'pro' ? 'pro' : 'basic'
    const cents = level === 'pro' ? plans.yearly.pro : plans[plan].basic
    const title = `Orvane AI ${plan === 'monthly' ? '月度' : '年度'}${level === 'pro' ? '（专业版）' : ''}`
    return { tid: createOrder(data, { uid, kind: 'assistant', goods: { plan, level, days: plans[plan].days }, title, cents }).tid }
  },

  'member/bot/keywords'(call) {
    const { data, params, method } = call
    if (method === 'POST' && params.op !== 'delete')
      return saveRule(call)
    const { uid } = signedIn(call)
    if (method === 'POST')
      return data.change(keywordRules, { id: whole(params.id), uid }, { enabled: false }) ? success('已停用') : new Refusal('规则不存在')
    const scope = params.scope === 'group' ? 'group' : 'private'
    const rules = data.db.select().from(keywordRules).where(eq(keywordRules.uid, uid)).orderBy(desc(keywordRules.priority), keywordRules.id).all()
    return { items: rules.filter(rule => rule.scope === scope).map(({ uid: _, groups, enabled, ...rule }): KeywordRule => ({ ...rule, enabled: Number(enabled), group_ids: groups })) }
  },

  'member/bot/membergroups'(call) {
    return { items: groupsWith(call.data, signedIn(call).uid).map(({ id, name, pic }): BotGroup => ({ id, name, thumb: pic })) }
  },

  'member/bot/groups'(call) {
    const { uid } = signedIn(call)
    const own = groupsWith(call.data, uid).filter(group => isManager(call.data, group, uid))
    return { items: own.map((group): BotGroup => ({ id: group.id, name: group.name, thumb: group.pic, is_founder: Number(isFounder(group, uid)), is_manager: 1 })) }
  },

  'member/bot/pullgroup'(call) {
    const { uid } = subscriberOf(call)
    configure(call.data, uid, 'p_pullgroup', { target_gid: managedGroupId(call.data, uid, call.params.target_gid) })
    return success('已保存')
  },
}
