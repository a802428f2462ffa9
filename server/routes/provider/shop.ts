/*
 * Runs the side of the provider: applying for a shop, changing its settings, publishing demands,
 * reading past trades and allocating credit to others. Apart from applying, each route goes
 * through ownShop, which yields the caller's shop. Changes to the shop share one route and are
 * told apart by a parameter set to "true", looked up in a table of handlers that get the call and
 * the shop.
 */
import type { AllocationData, AllocationTarget, ProviderOrders } from '../../../src/page-provider/provider.dto'
import { accountNames } from '../../data/accounts'
import type { Provider } from '../../data/providers'
import { checkPassport, hasPayPassword } from '../../money/payPassword'
import { allocateCredit, findRecipient, MAX_AT_ONCE } from '../../money/providerAllocations'
import { applyAsProvider, providerApplication } from '../../money/providerApplications'
import { checkedCredit, checkedMultiple, checkedPrice, closeDemand, ownShop, publishDemand, shopOverview, tradeHistory } from '../../money/providerShop'
import { changeProvider, creditOf } from '../../money/providerTrades'
import type { Call, Routes } from '../../routing'
import { Refusal, signedIn, success, text, whole } from '../../routing'
import { maskedMobile } from '../../signIn/mobileNumbers'

/** The changes that providers can make in their shop, by the parameter that is "true" in the request. */
const changes: Record<string, (call: Call, shop: Provider) => unknown> = {
  saveprice({ data, params }, { uid }) {
    // The check runs before changeProvider is called, so a refused price leaves the shop as it
    // was. The other entries that use a checked function rely on the same order.
    changeProvider(data, uid, { price: checkedPrice(params.sell_price) })
    return success('售价设置成功')
  },
  publish({ data, params }, { uid }) {
    publishDemand(data, uid, {
      amount: checkedCredit(params.purchase_amount),
      price: checkedPrice(params.price_per_point),
      daily: checkedCredit(params.daily_limit_per_user),
    })
    return success('发布成功')
  },
  close({ data, params }, { uid }) {
    closeDemand(data, uid, whole(params.demand_id))
    return success('需求已结束')
  },
  savetradevisible({ data, params }, { uid }) {
    // 1 switches it on, any other number off. The message follows the value that was stored.
    const team_only = whole(params.team_only) === 1
    changeProvider(data, uid, { team_only })
    return success(team_only ? '已开启仅本团队可交易' : '已关闭仅本团队可交易')
  },
  savetradeadentry({ data, params }, { uid }) {
    const ad_entry = whole(params.ad_entry) === 1
    changeProvider(data, uid, { ad_entry })
    return success(ad_entry ? '已开启广告入口' : '已关闭广告入口')
  },
  savesellmultiple({ data, params }, { uid }) {
    const multiple = checkedMultiple(params.sell_multiple)
    changeProvider(data, uid, { multiple })
    // Returns the checked value, so the app can show what was stored and not what was typed.
    return success('交易限额已保存', { sell_multiple: multiple })
  },
  savenonadvquota({ data, params }, { uid }) {
    const opened = checkedCredit(params.non_adv_quota)
    changeProvider(data, uid, { opened })
    return success('非广告主额度已保存', { non_adv_quota: opened })
  },
}

/** Providers run their shop, and members apply for one. */
export const routes: Routes = {
  'provider/apply'(call) {
    const { uid } = signedIn(call)
    if (call.method === 'GET')
      return providerApplication(call.data, uid)
    applyAsProvider(call, uid)
    return success('申请已提交，请等待审核')
  },

  'provider/transactions'(call) {
    const shop = ownShop(call)
    if (call.method === 'GET')
      return shopOverview(call.data, shop)
    // The first match in the order of the table wins: with both saveprice and publish set to
    // "true", just the price is saved. Looking through the table's own keys also means that a
    // request can't reach a name outside it.
    const name = Object.keys(changes).find(name => text(call.params[name]) === 'true')
    if (!name)
      throw new Refusal('参数错误')
    return changes[name]!(call, shop)
  },

  'provider/orders'(call): ProviderOrders {
    const { uid } = ownShop(call)
    // The kinds are swapped on purpose: trades are named from the member's side, so what members
    // sell is what the shop purchases.
    return { title: '交易订单', purchaseList: tradeHistory(call.data, uid, 'sell'), sellList: tradeHistory(call.data, uid, 'buy') }
  },

  'provider/allocateLookup'(call): unknown {
    const { uid: sender } = ownShop(call)
    // The lookup lets the provider confirm the recipient before allocating, and therefore shows
    // the mobile number masked.
    const { uid, avatar, nickname, mobile, userid } = findRecipient(call.data, sender, text(call.params.target))
    return success({ uid, avatar, nickname, mobile_masked: maskedMobile(mobile), userid } satisfies AllocationTarget)
  },

  async 'provider/allocate'(call) {
    const { data, params } = call
    const me = signedIn(call)
    const { uid } = ownShop(call)
    const creditname = accountNames.credit1
    // A GET ends here, before a pay password is asked for; hasPayPassword tells the app whether
    // the member has one.
    if (call.method === 'GET')
      return { title: `${creditname}调拨`, creditname, myPoints: creditOf(data, uid), maxPerTx: MAX_AT_ONCE, hasPayPassword: hasPayPassword(data, me) } satisfies AllocationData
    // Must be awaited before anything is moved: if it throws, the allocation below isn't reached.
    await checkPassport(call, params.passport)
    return data.whenFree(() => {
      // The shop is fetched again because other requests may have changed it during the wait for
      // the password. checkedCredit gets MAX_AT_ONCE as its limit, the same number the page shows
      // as maxPerTx.
      allocateCredit(data, ownShop(call).uid, whole(params.target_uid), checkedCredit(params.amount, MAX_AT_ONCE))
      return success('调拨成功')
    })
  },
}
