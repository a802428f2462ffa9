/*
 * Checks that five equal or consecutive digits in a row are refused at either position, while four
 * pass, as in "711112".
 */
import { expect, it } from 'vitest'
import { payPasswordError } from './payPassword'

it.each([
  ['135246', ''],
  ['12345', '支付密码必须是 6 位数字'],
  ['13524６', '支付密码必须是 6 位数字'],
  ['111117', '支付密码出现太多重复数字'],
  ['711112', ''],
  ['123456', '支付密码出现太多连续数字'],
  ['912345', '支付密码出现太多连续数字'],
  ['098765', '支付密码出现太多连续数字'],
  ['789012', ''],
  ['123412', ''],
])('pay password %s: %s', (digits, error) => expect(payPasswordError(digits)).toBe(error))
