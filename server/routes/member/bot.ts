/*
 * Lets members see and set up their assistant, buy a plan for it and manage its keyword rules.
 * Switching and configuring features starts with `subscriberOf`, which supplies the uid to act
 * for, whereas viewing the assistant, buying a plan and listing groups or rules ask only for a
 * signed-in member. Prices and durations come from `plans`, so the request chooses a plan but
 * never an amount.
 */
import { desc, eq } from 'drizzle-orm'
import type { BotGroup, KeywordRule } from '../../../src/page-member/bot/bot.dto'
import { botInfo, configure, features, managedGroupId, plans, setFeature, subscriberOf } from '../../assistant/features'
import { saveKeywordRule } from '../../assistant/keywordRules'
import { keywordRules } from '../../data/assistant'
import { groupsWith, isFounder, isManager } from '../../data/groups'
import { createOrder } from '../../money/orders'
import type { Call, Routes } from '../../routing'
import { isRecord, Refusal, signedIn, success, text, whole } from '../../routing'
// Registers the listeners that answer messages and friend requests for members with an assistant.
import '../../assistant/automations'

/**
 * Returns the feature named in the request, or refuses a name that isn't in `features`, so the
 * handlers below store nothing under an unknown name.
 */
function featureOf({ params }: Call): string {
  const feature = text(params.feature)
  if (!features.includes(feature))
    throw new Refusal('未知功能')
  return feature
}

export const routes: Routes = {
  'member/bot': call => botInfo(call.data, signedIn(call).uid),

  'member/bot/toggle'(call) {
    const { uid } = subscriberOf(call)
    const feature = featureOf(call)
    // Any value other than 1 switches the feature off.
    const enabled = whole(call.params.enabled) === 1
    setFeature(call.data, uid, feature, { enabled })
    return { feature, enabled: Number(enabled) }
  },

  'member/bot/config'(call) {
    const { uid } = subscriberOf(call)
    // A config that isn't a record is replaced by an empty one, so `configure` gets an object in
    // either case.
    configure(call.data, uid, featureOf(call), isRecord(call.params.config) ? call.params.config : {})
    return success('已保存')
  },

  'member/bot/purchase'(call) {
    const { data, params } = call
    const { uid } = signedIn(call)
    // Anything but `monthly` counts as yearly.
    const plan = params.plan === 'monthly' ? 'monthly' : 'yearly'
    // The pro level exists only for the yearly plan: `monthly` with `pro` becomes monthly basic
    // and costs `plans.monthly.basic`.
    const level = plan === 'yearly' && params.plan_level === 'pro' ? 'pro' : 'basic'
    const cents = level === 'pro' ? plans.yearly.pro : plans[plan].basic
    const title = `Orvane AI ${plan === 'monthly' ? '月度' : '年度'}${level === 'pro' ? '（专业版）' : ''}`
    return { tid: createOrder(data, { uid, kind: 'assistant', goods: { plan, level, days: plans[plan].days }, title, cents }).tid }
  },

  'member/bot/keywords'(call) {
    const { data, params, method } = call
    // A POST saves a rule unless `op` is `delete`. That POST goes on to the branch below, and
    // other methods reach the list.
    if (method === 'POST' && params.op !== 'delete')
      return saveKeywordRule(call)
    const { uid } = signedIn(call)
    // Deleting only disables the rule: its row stays and is still listed, with `enabled` 0. The
    // uid in the filter limits this to the member's own rules.
    if (method === 'POST')
      return data.change(keywordRules, { id: whole(params.id), uid }, { enabled: false }) ? success('已停用') : new Refusal('规则不存在')
    const scope = params.scope === 'group' ? 'group' : 'private'
    // Higher priorities come first, and equal ones follow in ascending order of id.
    const rules = data.db.select().from(keywordRules).where(eq(keywordRules.uid, uid)).orderBy(desc(keywordRules.priority), keywordRules.id).all()
    return { items: rules.filter(rule => rule.scope === scope).map(({ uid: _, groups, enabled, ...rule }): KeywordRule => ({ ...rule, enabled: Number(enabled), group_ids: groups })) }
  },

  'member/bot/membergroups'(call) {
    return { items: groupsWith(call.data, signedIn(call).uid).map(({ id, name, pic }): BotGroup => ({ id, name, thumb: pic })) }
  },

  'member/bot/groups'(call) {
    const { uid } = signedIn(call)
    const own = groupsWith(call.data, uid).filter(group => isManager(call.data, group, uid))
    // `is_manager` can be a constant, since the filter above has dropped the groups that the
    // member doesn't manage.
    return { items: own.map((group): BotGroup => ({ id: group.id, name: group.name, thumb: group.pic, is_founder: Number(isFounder(group, uid)), is_manager: 1 })) }
  },

  'member/bot/pullgroup'(call) {
    const { uid } = subscriberOf(call)
    // Writes to one fixed feature, so `featureOf` isn't needed here.
    configure(call.data, uid, 'p_pullgroup', { target_gid: managedGroupId(call.data, uid, call.params.target_gid) })
    return success('已保存')
  },
}
