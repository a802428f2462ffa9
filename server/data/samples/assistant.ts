/*
 * Gives one sample member an assistant that runs for another 300 days, with keyword replies
 * switched on and one rule each for private and group chats. The rows of the three tables belong
 * together through the same uid.
 */
import { DAY, now } from '../../base/dates'
import { seed } from '../../base/seed'
import { assistants, assistantFeatures, keywordRules } from '../assistant'

/** The sample member whose assistant answers messages. */
const ASSISTED_MEMBER = 2

/**
 * The remark feature brings a `config` instead of `enabled`, which is left to the table.
 */
export const seeds = [
  seed(assistants, () => [{ uid: ASSISTED_MEMBER, plan: 'yearly' as const, expires: now() + 300 * DAY }]),
  seed(assistantFeatures, () => [
    ...['p_keyword', 'g_keyword'].map(feature => ({ uid: ASSISTED_MEMBER, feature, enabled: true })),
    { uid: ASSISTED_MEMBER, feature: 'p_friend_remark', config: { remark_word: 'Orvane' } },
  ]),
  seed(keywordRules, () => [
    { uid: ASSISTED_MEMBER, scope: 'private' as const, keyword: '报价', reply: '{{nickname}}您好，报价单稍后发您，今天内一定回复。' },
    { uid: ASSISTED_MEMBER, scope: 'group' as const, keyword: '几点集合', reply: '周六早上七点半，植物园南门。' },
  ]),
]
