import type { PackageList, PoolNode } from '../../../src/page-advertiser/advertiser.dto'
import type { Data } from '../../base/database'
import type { FriendFilters } from '../../data/advertising'
import type { Call, Routes } from '../../routing'
import { and, desc, eq, gt } from 'drizzle-orm'
import { nodeName, nodesOf, ownNode } from '../../advertising/nodes'
import { allocateFriends, offeredPackages, packageFor, pendingAdvert } from '../../advertising/advertPackages'
import { incomeOf } from '../../advertising/advertIncome'
import { staticUrl } from '../../base/addresses'
import { adverts, dividends } from '../../data/advertising'
import { networkCircles } from '../../data/networkCircles'
import { rightsOf } from '../../members/memberGroups'
import { findLabel } from '../../members/friendLabels'
import { createOrder } from '../../money/orders'
import { placementStatus } from '../../rewards/autoPlacement'
import { Refusal, signedIn, success, text, whole } from '../../routing'

function slots(data: Data, uid: number): PoolNode[] {
  return nodesOf(data, uid).map((node, index) => {
    const open = data.db.select({ name: adverts.name }).from(adverts)
      .where(and(eq(adverts.uid, uid), eq(adverts.node, node.id), gt(adverts.exposure, adverts.shown))).orderBy(desc(adverts.id)).get()
    return { id: node.id, label: nodeName(node), package_name: open?.name ?? '', second: Number(!index) }
  })
}

function ages(value: string): [number, number] | null {
  const [, youngest, oldest] = /^(\d{1,2})-(\d{1,2})$/.exec(value) ?? []
  if (value && !oldest)
    throw new Refusal('年龄段无效')
  return value ? [Number(youngest), Number(oldest)] : null
}

function filtersIn(call: Call): FriendFilters {
  const { params } = call
  const crowd = whole(params.crowd_category_id)
  const label = whole(params.friend_label_id)
  const gender = whole(params.gender)
  if ((crowd && !networkCircles.some(({ id }) => id === crowd)) || ![0, 1, 2].includes(gender))
    throw new Refusal('筛选条件无效，请重新选择')
  if (label)
    findLabel(call.data, signedIn(call), label)
  return { crowd, gender, label, ages: ages(text(params.birthyear)), province: text(params.resideprovince), city: text(params.residecity), dist: text(params.residedist) }
}

export const routes: Routes = {
  'advertiser/packageList'(call): PackageList {
    const me = signedIn(call)
    const { data } = call
    const bought = data.rows(adverts, { uid: me.uid })
    const claimed = data.rows(dividends, { uid: me.uid }).filter(({ claimed }) => claimed)
    const placement = placementStatus(data, me.uid)
    const { groupid, title } = rightsOf(me)
    return {
      user: { nickname: me.nickname, avatar: me.avatar, groupid, groupname: title },
      pool_nodes: slots(data, me.uid),
      packages: offeredPackages(),
      purchased_package_count: bought.length,
      ...incomeOf(data, me.uid),
      cumulative_exposure: bought.reduce((sum, { exposure }) => sum + exposure, 0),
      total_dividend_claimed: claimed.reduce((sum, { cents }) => sum + cents, 0) / 100,
      pending_friend_order_id: pendingAdvert(data, me.uid)?.id ?? 0,
      advertiser_agreement_title: '广告主服务协议',
      advertiser_agreement_url: staticUrl('service.html'),
      auto_place: placement,
      auto_place_signed: placement.enabled,
    }
  },

  'advertiser/highestPackage'(call) {
    const highest = call.data.db.select({ name: adverts.name }).from(adverts)
      .where(eq(adverts.uid, signedIn(call).uid)).orderBy(desc(adverts.cents)).get()
    return success('', { redirect: { highest_package: highest ?? null } })
  },

  /** What the package costs, and who may buy it, is never the caller's to say. */
  'advertiser/createOrder'(call) {
    const me = signedIn(call)
    const { id, name, cents, leads, exposure } = packageFor(me, whole(call.params.package_id))
    const node = ownNode(call.data, me.uid, whole(call.params.advertiser_id))?.id ?? 0
    const { tid } = createOrder(call.data, {
      uid: me.uid,
      kind: 'advert',
      goods: { package: id, node, filters: leads ? filtersIn(call) : null },
      title: name,
      summary: `曝光 ${exposure} 次${leads ? `，用户线索 ${leads} 条` : ''}`,
      cents,
    })
    return success({ tid })
  },

  'advertiser/allocateFriends'(call) {
    allocateFriends(call.data, signedIn(call), whole(call.params.order_id))
    return success('')
  },
}
