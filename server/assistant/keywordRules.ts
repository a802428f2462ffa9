/*
 * Checks and stores a subscriber's keyword rules, which pair a keyword with a reply in the group
 * or private scope. The checks all come before the single write, so a refused call leaves the
 * stored rules as they were.
 */
import { keywordRules } from '../data/assistant'
import type { Call } from '../routing'
import { Refusal, success, text, whole } from '../routing'
import { assistantLimits, subscriberOf } from './features'

/**
 * Malformed JSON and values other than arrays yield an empty list, and ids that aren't positive
 * are dropped.
 */
function readGroups(value: unknown): number[] {
  try {
    const ids: unknown = JSON.parse(text(value) || '[]')
    return Array.isArray(ids) ? ids.map(whole).filter(id => id > 0) : []
  }
  catch {
    return []
  }
}

export function saveKeywordRule(call: Call) {
  const { data, params } = call
  const { uid } = subscriberOf(call)
  const [keyword, reply] = [text(params.keyword), text(params.reply)]
  const id = whole(params.id)
  const scope = params.scope === 'group' ? 'group' : 'private'
  const enabled = whole(params.enabled) === 1
  const known = id ? data.find(keywordRules, { id, uid }) : undefined
  if (id && !known)
    throw new Refusal('规则不存在')
  if (!keyword || keyword.length > assistantLimits.keyword_max_len)
    throw new Refusal(`关键字长度需 1-${assistantLimits.keyword_max_len}`)
  if (!reply || reply.length > assistantLimits.reply_max_len)
    throw new Refusal(`回复长度需 1-${assistantLimits.reply_max_len}`)
  if (/https?:\/\//i.test(reply))
    throw new Refusal('回复中不允许包含 URL')
  // Only switching a rule on counts against the limit, so the text of an enabled rule can still be
  // edited when 50 are enabled.
  if (enabled && !known?.enabled && data.count(keywordRules, { uid, scope, enabled: true }) >= assistantLimits.keyword_per_scope)
    throw new Refusal(`已达 ${assistantLimits.keyword_per_scope} 条上限`)
  // Without `group_ids` in the request, the object has no `groups` key and a change keeps the
  // saved ones.
  const rule = { scope, keyword, reply, priority: whole(params.priority), enabled, ...'group_ids' in params && { groups: readGroups(params.group_ids) } } as const
  if (known)
    data.change(keywordRules, { id }, rule)
  else
    data.add(keywordRules, { uid, ...rule })
  return success('已保存')
}
