/*
 * Shows the membership page or orders an upgrade. A GET returns the page; any other method creates
 * the order and replies with its `tid`.
 */
import type { VipPageData } from '../../../src/page-member/vip/vip.dto'
import { staticUrl } from '../../base/addresses'
import { dayText } from '../../base/dates'
import { balanceOf } from '../../data/accounts'
import type { Member } from '../../data/members'
import { memberGroupOf, hasExpired, memberGroups } from '../../members/memberGroups'
import { orderUpgrade } from '../../money/upgrades'
import type { Call, Routes } from '../../routing'
import { signedIn, success } from '../../routing'

/**
 * The order of the tests for `expiredate` matters: a group without a price gets the invitation,
 * then an expired one its notice, then an end date is shown, and a paid group without one counts
 * as permanent. The balance is divided by 100, so a stored 1250 is shown as 12.5.
 */
function vipPage({ data }: Call, member: Member): VipPageData {
  const mygroup = memberGroupOf(member)
  const isexpired = hasExpired(member)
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
    serviceAgreement: staticUrl('membership.html'),
  }
}

export const routes: Routes = {
  'member/vip'(call): VipPageData | ReturnType<typeof success> {
    const member = signedIn(call)
    return call.method === 'GET' ? vipPage(call, member) : success({ tid: orderUpgrade(call, member).tid })
  },
}
