/*
 * Loads the member groups, keeps one selected and starts its purchase. `initData` runs on show, on
 * pull-down and once the core is ready; it picks a default group only the first time, so later
 * loads keep the member's choice. The computed values follow `data` and `groupid`. `doUpgrade`
 * then leads either to the exchange of credit, if groups are reached with points, or through an
 * order to the cashier.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { useEvent } from '@/platform/events'
import { onLoad, onPullDownRefresh, onShow } from '@/platform/pages'
import { pointsName } from '@/utils/money/accountNames'
import { moveToCashier } from '@/utils/money/cashier'
import { footerVisible, groupKeys, pageAfter, resolveDefaultGroupid, shownGroup } from './choice'
import { placeholder, SQUARE_LIMIT } from './groups'
import type { VipGroup, VipPageData } from './vip.dto'

export function useMemberGroups() {
  const { data, failed, load } = usePageData(async () => {
    const reply = await core.get<VipPageData>('member/vip')
    // Some servers name a group only by its key.
    for (const [key, group] of Object.entries(reply.groups ?? {}))
      group.groupid ||= Number(key)
    return reply
  })
  const frompage = ref('')
  onLoad(query => frompage.value = query.fp ?? '')

  const groupid = ref(0)
  const agreeProtocol = ref(false)
  /** False if the server doesn't limit posts on the square; the row is hidden then. */
  const squareLimit = ref(true)
  const { busy: ordering, runExclusive } = useBusy()

  async function initData() {
    // Read before `load`, which may fill `data`.
    const isFirst = !data.value
    const reply = await load()
    if (!reply)
      return
    if (isFirst)
      groupid.value = resolveDefaultGroupid(reply)
    const shown = shownGroup(reply, groupid.value)
    if (!shown)
      return
    // If the chosen group is gone from the reply, the selection moves to the one that is shown
    // instead.
    groupid.value = shown.groupid || groupid.value
    if (shown.squareLimit === undefined)
      squareLimit.value = false
  }

  // The member may have paid, or read the agreement, on another page.
  onShow(() => {
    // Before the core is ready nothing is loaded here; the `CoreInited` event below does it then.
    if (core.inited)
      void initData()
  })
  // Visitors get the configuration again with every reconnection; after a failure, `LoadFailed` decides about another try.
  useEvent('CoreInited', () => failed.value || void initData())
  onPullDownRefresh(initData)

  const groups = computed<VipGroup[]>(() => data.value ? groupKeys(data.value).map(key => data.value!.groups![key]!) : [])
  // A group without `squareLimit` gets the default of 5, while its own value, even 0, wins over
  // it.
  const group = computed<VipGroup>(() => ({ squareLimit: SQUARE_LIMIT, ...(data.value && shownGroup(data.value, groupid.value)) ?? placeholder }))
  const creditname = computed(() => pointsName(data.value?.creditname))
  // Points still needed: a group at 500 with 420 owned gives 80. The result is 0 or negative if
  // the member has enough.
  const upgradecredit = computed(() => group.value.credit - (data.value?.mycredit ?? 0))
  const isOwn = computed(() => group.value.groupid === data.value?.mygroup?.groupid)
  const canBuy = computed(() => data.value !== undefined && footerVisible(data.value, group.value))

  /** Why the group can't be bought; empty if it can. */
  function refusal({ serviceAgreement, mygroup, isexpired, group_level }: VipPageData): string {
    if (serviceAgreement && !agreeProtocol.value)
      return '请先勾选并阅读《会员服务协议》'
    // Prices count only if groups are sold and the own one still runs: with an own price of 30, a
    // group for 10 is refused, but allowed after expiry.
    const isCheaper = group.value.price < (mygroup?.price ?? 0)
    return !group_level && isCheaper && !isexpired ? '该等级低于您当前等级' : ''
  }

  async function exchange() {
    // A member who came from the credit page goes back first, and the exchange opens after that.
    if (frompage.value === 'credit')
      await core.back()
    core.navito('credit/index', { op: 'exchange' })
  }

  const doUpgrade = () => runExclusive(async () => {
    const page = data.value
    if (!page || core.guardIosProductPayment())
      return
    const reason = refusal(page)
    if (reason)
      return core.toast(reason)
    if (page.group_level > 0)
      return exchange()

    // Taken before the dialog and the request, so that the order and the page after the payment
    // refer to the same group even if the selection changes meanwhile.
    const chosen = group.value.groupid
    // Renewing the own group needs no confirmation, since no other term is lost.
    if (page.upgradetip && !isOwn.value && !await core.confirm('升级后当前等级的未到期限将被清空，是否确定要升级？', '温馨提示'))
      return
    const reply = await core.post<ServerReply>('member/vip', { upgradevip: 'true', groupid: chosen })
    if (reply.type !== 'success')
      return core.toast(String(reply.message ?? ''))
    // On success `message` is an object with the order's `tid`; otherwise it is a text for the
    // member.
    const { tid } = reply.message as { tid: string }
    moveToCashier({ tid, success_to: pageAfter(page, chosen) })
  })

  return { data, failed, initData, groups, groupid, group, creditname, upgradecredit, isOwn, canBuy, squareLimit, agreeProtocol, ordering, doUpgrade }
}
