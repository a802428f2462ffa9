import type { VipPageData } from '../../../src/page-member/vip/vip.dto'
import type { Member } from '../../data/members'
import type { Call, Routes } from '../../routing'
import { staticUrl } from '../../base/addresses'
import { dayText } from '../../base/dates'
import { balanceOf } from '../../data/accounts'
import { orders, orderStates } from '../../data/orders'
import { checkUpgrade, groupOf, hasLapsed, memberGroups } from '../../members/memberGroups'
import { createOrder } from '../../money/orders'
import { Refusal, signedIn, success, whole } from '../../routing'

function page({ data }: Call, member: Member): VipPageData {
  const mygroup = groupOf(member)
  const isexpired = hasLapsed(member)
  return {
    title: '购买会员',
    creditname: '流量券',
    group_level: 0,
    groups: memberGroups,
    mygroup,
    mycredit: balanceOf(data, member.uid, 'credit1') / 100,
    expiredate: !mygroup.price ? '开通会员，享更多权益' : isexpired ? '已到期' : member.vipexpire ? `${dayText(member.vipexpire)} 到期` : '长期有效',
    upgradetext: '您已经是最高等级会员',
    vipexpire: member.vipexpire,
    isexpired,
    upgradetip: mygroup.price > 0 && !isexpired,
    exchange: false,
    groupState: true,
    warpstyle: false,
    serviceAgreement: staticUrl('service.html'),
  }
}

function order({ data, params }: Call, member: Member) {
  const group = memberGroups[whole(params.groupid)]
  if (!group?.price)
    throw new Refusal('该会员组不可购买')
  checkUpgrade(member, group.groupid)
  const { groupid, title, price, credit1LevelUp = 0 } = group
  const cents = price * 100
  const points = credit1LevelUp * 100
  // One that waits to be paid is the same purchase.
  const waiting = data.rows(orders, { uid: member.uid, kind: 'upgradevip', status: orderStates.unpaid, cents, points })
    .find(({ goods }) => (goods as { groupid: number }).groupid === groupid)
  return waiting ?? createOrder(data, {
    uid: member.uid,
    kind: 'upgradevip',
    goods: { groupid },
    title: `${title} 12个月`,
    cents,
    points,
  })
}

export const routes: Routes = {
  'member/vip'(call): VipPageData | ReturnType<typeof success> {
    const member = signedIn(call)
    return call.method === 'GET' ? page(call, member) : success({ tid: order(call, member).tid })
  },
}
