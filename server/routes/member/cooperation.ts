/*
 * Keeps one set of cooperation preferences per member. A GET returns the stored set, or no `data`
 * if none was saved. Any other call replaces the whole set, so a field missing from the request is
 * reset rather than kept.
 */
import type { CooperationTarget } from '../../../src/page-member/cooperation-target/cooperationTarget.dto'
import { cooperationTargets } from '../../data/cooperation'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'

const MAX_LIST_LENGTH = 300
const MAX_TEXT_LENGTH = 50

/**
 * Returns the distinct, non-empty texts of an array, or an empty list for any other value. The
 * limits apply before duplicates are dropped, so 301 equal texts are refused although one would
 * remain.
 */
function list(value: unknown): string[] {
  const texts = Array.isArray(value) ? value.map(text).filter(Boolean) : []
  if (texts.length > MAX_LIST_LENGTH || texts.some(item => item.length > MAX_TEXT_LENGTH))
    throw new Refusal('选项过多，请减少后再保存')
  return [...new Set(texts)]
}

const isOn = (value: unknown) => Number(whole(value) === 1)

export const routes: Routes = {
  'member/cooperation'(call): { data?: CooperationTarget } | ReturnType<typeof success> {
    const { data, params, method } = call
    const { uid } = signedIn(call)
    if (method === 'GET')
      return { data: data.find(cooperationTargets, { uid })?.target }
    // Single texts are cut to 50 characters instead of being refused. A gender other than 1 or 2
    // becomes 0.
    const target: CooperationTarget = {
      status: isOn(params.status),
      wechat: isOn(params.wechat),
      hello_wechat: text(params.hello_wechat).slice(0, MAX_TEXT_LENGTH),
      gender: [1, 2].find(gender => gender === whole(params.gender)) ?? 0,
      age_ranges: list(params.age_ranges),
      resideprovince: text(params.resideprovince).slice(0, MAX_TEXT_LENGTH),
      residecities: list(params.residecities),
      residedists: list(params.residedists),
      industry_categories: list(params.industry_categories),
      occupation_categories: list(params.occupation_categories),
    }
    // A second save hits the existing uid and overwrites that row's target.
    data.db.insert(cooperationTargets).values({ uid, target }).onConflictDoUpdate({ target: cooperationTargets.uid, set: { target } }).run()
    return success('保存成功')
  },
}
