/*
 * Checks which payment methods an order offers, in which order, and which one is preselected. Each
 * case names only what differs from the order built by `order`, and lists are compared as joined
 * keys, so a changed sequence fails as well.
 */
import { expect, it } from 'vitest'
import type { CashierData } from './pay.dto'
import { defaultMethod, fallbackMethod, methodsOf } from './paymentMethods'

/**
 * `type` and `credit1LevelUp` are lifted out of the nested `paylog` so that a case can set them
 * directly.
 */
interface Given extends Partial<Omit<CashierData, 'payments' | 'paylog'>> {
  payments?: Partial<CashierData['payments']>
  type?: string
  credit1LevelUp?: number
}

/**
 * By default the order costs 10 and each account holds 5, so every account is too low for it
 * unless a case says otherwise. `payments` is merged key by key, while other given fields replace
 * the default whole. The method "off" has status 0 and must never show up.
 */
function order({ payments, type = 'recharge', credit1LevelUp = 0, ...given }: Given): CashierData {
  return {
    title: '收银台',
    payPassword: true,
    payments: { balance: false, network_points: false, wxpay: 0, alipay: 0, ...payments },
    pointsOnly: false,
    balance: 5,
    credit1: 5,
    creditname: '积分',
    networkPoints: 5,
    networkPointsName: '',
    paylog: { tid: '1', amount: 10, actual: 10, credit1LevelUp, setting: { title: '', cover: '', summary: '', type, redirect: '', expire: 0, expiredate: '' } },
    discountamout: 0,
    cashfeeRate: 0,
    thirdPayments: [{ nid: 'card', name: '', desc: '', icon: '', url: '', status: 1 }, { nid: 'off', name: '', desc: '', icon: '', url: '', status: 0 }],
    proxy: { is_proxy: false, beneficiary_uid: 1, beneficiary_nickname: '', order_title: '' },
    combined: { eligible: true, orig_amount: 10, netpoints: 5, cash: 5 },
    iosProductPaymentPolicy: { purchaseBlocked: false, message: '', webPurchaseUrl: '' },
    ...given,
  }
}

/**
 * Cash apps appear for 1 and 2 alike.
 */
const all = { balance: true, network_points: true, wxpay: 1, alipay: 2 }
const proxy = { is_proxy: true, beneficiary_uid: 2, beneficiary_nickname: '', order_title: '' }

// The combined payment needs a cash app, so it is missing from the upgrade without cash even
// though `eligible` is true. Paying for a friend removes both the combined payment and the request
// to a friend.
it.each<[string, Given, string]>([
  ['a recharge', { payments: all }, 'wxpay alipay balance networkpoints third:card'],
  ['an upgrade', { payments: all, type: 'upgradevip', credit1LevelUp: 3 }, 'wxpay alipay balance credit1 networkpoints combined friend third:card'],
  ['a friend\'s upgrade', { payments: all, type: 'upgradevip', proxy }, 'wxpay alipay balance networkpoints third:card'],
  ['an upgrade without cash', { payments: { balance: true }, type: 'upgradevip', thirdPayments: [] }, 'balance friend'],
  ['a gift of lucky-bag points', { payments: all, type: 'upgradevip', pointsOnly: true, proxy }, 'networkpoints'],
  ['a blocked purchase', { payments: all, iosProductPaymentPolicy: { purchaseBlocked: true, message: '', webPurchaseUrl: '' } }, ''],
])('%s is paid by %s', (_, given, keys) => expect(methodsOf(order(given)).map(({ key }) => key).join(' ')).toBe(keys))

// Points of 10 against a price of 10 are enough. In the last case several methods remain, so none
// is picked for the member.
it.each<[string, Given, string[], string | undefined]>([
  ['the balance, even if it is too small', { payments: all }, ['wxpay'], 'balance'],
  ['lucky-bag points when there are enough', { payments: { ...all, balance: false }, networkPoints: 10 }, ['wxpay'], 'networkpoints'],
  ['lucky-bag points for a gift, enough or not', { payments: { ...all, balance: true }, pointsOnly: true }, [], 'networkpoints'],
  ['the phone\'s first app', { payments: { ...all, balance: false } }, ['qq', 'alipay', 'wxpay'], 'alipay'],
  ['nothing without an app', { payments: { ...all, balance: false } }, [], undefined],
])('chooses %s', (_, given, apps, method) => expect(defaultMethod(order(given), apps)).toBe(method))

// Alipay precedes the points in the fallback order; the balance and WeChat come earlier still but
// aren't offered here.
it('falls back to an available method, whatever the member’s balances are', () => {
  expect(fallbackMethod(methodsOf(order({ payments: { network_points: true, alipay: 1 } })))).toBe('alipay')
})
