import { expect, it } from 'vitest'
import { amountText, stateLine, unitOf } from './detailTexts'

const money = { pay_asset: 'money', gid: 0, status: 3, balance: '5.00' }
const bag = { ...money, pay_asset: 'netpoints', balance: '2.50' }

it.each([
  [money, '3.00', '3.00元', '红包已过期，5.00元未领取'],
  [{ ...money, status: 1 }, 'x', 'x元', '超过24小时未领取的红包将自动退还'],
  [{ ...money, status: 2 }, '1', '1元', ''],
  [{ ...money, expire_hidden: true }, '1', '1元', ''],
  [bag, '3.00', '3人气福袋', '福袋已过期，2.5人气福袋未领取'],
  [{ ...bag, gid: 9 }, '2.506', '2.51个', '福袋已过期，2.5个未领取'],
  [bag, '很多', '很多人气福袋', '福袋已过期，2.5人气福袋未领取'],
])('%o', (packet, amount, received, line) => {
  expect(amountText(packet, amount) + unitOf(packet)).toBe(received)
  expect(stateLine(packet)).toBe(line)
})
