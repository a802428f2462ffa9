/*
 * Checks which entries the outflow quota refuses, and with which text.
 */
import { expect, it } from 'vitest'
import { quotaError } from './quota'

// An entry equal to or below the remainder passes, and an empty one counts as 0. A negative
// remainder or a missing `outflow_unlimited` means no limit.
it.each([
  [{ outflow_unlimited: false, outflow_remaining: 20 }, '10', ''],
  [{ outflow_unlimited: false, outflow_remaining: 20 }, '21', '超出当前会员等级的转出额度，最多还能转出 20积分'],
  [{ outflow_unlimited: false, outflow_remaining: 0 }, '1', '当前会员等级的积分转出额度已用完，升级会员可解除限制'],
  [{ outflow_unlimited: false, outflow_remaining: 0 }, '', ''],
  [{ outflow_unlimited: false, outflow_remaining: -1 }, '9', ''],
  [{ outflow_unlimited: true, outflow_remaining: 0 }, '9', ''],
  [{ outflow_remaining: 0 }, '9', ''],
])('%o, %s points wanted: "%s"', (quota, entry, error) => expect(quotaError({ creditname: '积分', ...quota }, entry)).toBe(error))
