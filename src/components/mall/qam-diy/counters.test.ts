/*
 * Runs each badge counter over one shared set of totals, with one table row per form of link.
 */
import { expect, it } from 'vitest'
import { linkCount, orderCount, shopOrderCount } from './counters'

/**
 * The values differ, so a result shows which key was read; without toTab that key is order_, which
 * is absent and gives 0.
 */
const total = { coupon: 3, goods: 0, order_0: 2, order_1: 7, order_1_2_3: 5, order_8: 1 }

it.each([
  [linkCount, 'my/coupon?state=1', 3],
  [linkCount, '/pages/my/coupon', 0],
  [linkCount, 'seller/goodsList', 0],
  [linkCount, undefined, 0],
  [shopOrderCount, 'order/list?toTab=0', 2],
  [shopOrderCount, 'order/list?toTab=0&toTab=1_2_3', 5],
  [shopOrderCount, 'order/list', 0],
  [shopOrderCount, 'after/order?toTab=1', 1],
  [orderCount, 'after/order?toTab=1', 7],
])('%o counts %s', (count, url, expected) => expect(count(total, url)).toBe(expected))
