/*
 * Shows an advertiser what can be bought and what earlier purchases brought, and turns the choice
 * of a package into an order. The list handler combines the member's adverts, dividends, nodes and
 * income into one answer. For an order, the package and the node are looked up by the ids in the
 * request, and their results are stored in its goods. Handing out friends for an order is a
 * separate request, left to allocateFriends.
 */
import { and, desc, eq, gt } from 'drizzle-orm'
import type { PackageList, PoolNode } from '../../../src/page-advertiser/advertiser.dto'
import { incomeOf } from '../../advertising/advertIncome'
import { allocateFriends, offeredPackages, packageFor, pendingAdvert } from '../../advertising/advertPackages'
import { friendFilters } from '../../advertising/friendFilters'
import { nodeName, nodesOf, ownNode } from '../../advertising/nodes'
import { staticUrl } from '../../base/addresses'
import type { Data } from '../../base/database'
import { adverts, dividends } from '../../data/advertising'
import { rightsOf } from '../../members/memberGroups'
import { createOrder } from '../../money/orders'
import { placementStatus } from '../../rewards/autoPlacement'
import type { Routes } from '../../routing'
import { signedIn, success, whole } from '../../routing'

/**
 * Names for each node the newest advert with exposure left, meaning more bought than shown; a node
 * without one gets an empty name.
 */
function nodeSlots(data: Data, uid: number): PoolNode[] {
  return nodesOf(data, uid).map((node, index) => {
    const open = data.db.select({ name: adverts.name }).from(adverts)
      .where(and(eq(adverts.uid, uid), eq(adverts.node, node.id), gt(adverts.exposure, adverts.shown))).orderBy(desc(adverts.id)).get()
    // Number(!index) gives 1 for index 0 and 0 for the others, so second marks just the first
    // node.
    return { id: node.id, label: nodeName(node), package_name: open?.name ?? '', second: Number(!index) }
  })
}

export const routes: Routes = {
  'advertiser/packageList'(call): PackageList {
    const me = signedIn(call)
    const { data } = call
    const bought = data.rows(adverts, { uid: me.uid })
    // Unclaimed dividends are left out, so the total below holds collected money alone: 1250 and
    // 300 cents give 15.5.
    const claimed = data.rows(dividends, { uid: me.uid }).filter(({ claimed }) => claimed)
    const placement = placementStatus(data, me.uid)
    const { groupid, title } = rightsOf(me)
    // Keys written after the incomeOf spread would win over equal names in it. The cumulative
    // exposure sums what was bought, whether or not it has been shown.
    return {
      user: { nickname: me.nickname, avatar: me.avatar, groupid, groupname: title },
      pool_nodes: nodeSlots(data, me.uid),
      packages: offeredPackages(),
      purchased_package_count: bought.length,
      ...incomeOf(data, me.uid),
      cumulative_exposure: bought.reduce((sum, { exposure }) => sum + exposure, 0),
      total_dividend_claimed: claimed.reduce((sum, { cents }) => sum + cents, 0) / 100,
      pending_friend_order_id: pendingAdvert(data, me.uid)?.id ?? 0,
      advertiser_agreement_title: '广告主服务协议',
      advertiser_agreement_url: staticUrl('advertiser.html'),
      auto_place: placement,
      auto_place_signed: placement.enabled,
    }
  },

  'advertiser/highestPackage'(call) {
    // Highest means the largest price, not the latest purchase. Without adverts the result is
    // undefined and becomes null, since JSON would drop the key.
    const highest = call.data.db.select({ name: adverts.name }).from(adverts)
      .where(eq(adverts.uid, signedIn(call).uid)).orderBy(desc(adverts.cents)).get()
    return success('', { redirect: { highest_package: highest ?? null } })
  },

  /** The price and the right to buy come from the package, never from the request. */
  'advertiser/createOrder'(call) {
    const me = signedIn(call)
    const { id, name, cents, leads, exposure } = packageFor(me, whole(call.params.package_id))
    // If ownNode finds nothing for this member, the order is still made, with node 0.
    const node = ownNode(call.data, me.uid, whole(call.params.advertiser_id))?.id ?? 0
    // Friend filters are read only for a package with leads. With exposure 1000 and leads 0,
    // filters is null and the summary is just 曝光 1000 次.
    const { tid } = createOrder(call.data, {
      uid: me.uid,
      kind: 'advert',
      goods: { package: id, node, filters: leads ? friendFilters(call) : null },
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
