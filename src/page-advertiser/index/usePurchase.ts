/*
 * Leads the member from the selected package to an order and, when there is something to pay, on
 * to the cashier. onConfirmPay checks the conditions and then either confirms and orders at once
 * or, for a package with new contacts, stores it in `pending`, which opens the targeting sheet.
 * From there confirmFriendFilters confirms and orders with the chosen filters. Both end in
 * createOrder, which posts the order and handles the reply.
 */
import { computed, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { shapeOf } from '@/core/shapes'
import { usePage } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { moveToCashier } from '@/utils/money/cashier'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { isRefused } from '@/utils/requests/replyPayload'
import type { OrderFilters } from '../advertiser.dto'
import { type AdvertiserPackage, buildPayConfirmContent, noFilters } from './packages'
import type { Packages } from './usePackages'
import type { Targeting } from './useTargeting'

/** ms before the page opens again; the member reads the toast meanwhile */
const REOPEN_DELAY = 600

function orderIn({ message, redirect, data, result }: ServerReply) {
  // A message that is a record with a tid is the order itself; otherwise the first truthy field
  // counts. If that is plain text, the order is read as empty and the later fields aren't tried.
  const order = isRecord(message) && message.tid ? message : [redirect, data, result].find(Boolean)
  return shapeOf<{ tid?: string }>().take(isRecord(order) ? order : {})
}

/** Buys the selected package. When it includes new contacts, the member first chooses their targeting. */
export function usePurchase({ packages, selectedPackage, disableHint, currentAdSlot, agreement, agreementChecked, loadPackageList }: Packages, { filters }: Targeting) {
  const { busy: paySubmitting, runExclusive } = useBusy()
  const post = idempotentPost(loadPackageList)
  /** The package and the advert slot of the open targeting sheet, whatever is selected meanwhile. */
  const pending = shallowRef<{ packageId: string, slotId?: number }>()
  // Derived from `pending`, so the sheet can't be open without a package to order.
  const friendFilterPopupVisible = computed(() => pending.value !== undefined)
  const { isOnTop } = usePage()
  // isOnTop is asked when the delay is over, so a member who has moved on isn't pulled back.
  const reopen = useDelay(() => isOnTop() && core.navito('advertiser/index'), REOPEN_DELAY)

  // Concerns packages with a price; free ones pass.
  const isBlocked = (chosen = selectedPackage.value) => Boolean(chosen && chosen.price > 0 && core.isIosAppProductPaymentDisabled())
  const closeFriendFilterPopup = () => pending.value = undefined

  const createOrder = (chosen: AdvertiserPackage, slotId?: number, chosenFilters = noFilters()) => runExclusive(async () => {
    // Picks the fields one by one to keep the display names, such as crowd_category_name, out of
    // the order.
    const { crowd_category_id, birthyear, gender, resideprovince, residecity, residedist, friend_label_id } = chosenFilters
    const targeting: OrderFilters = { crowd_category_id, birthyear, gender, resideprovince, residecity, residedist, friend_label_id }
    const reply = await post<ServerReply>('advertiser/createOrder', {
      package_id: chosen.id,
      repurchase: 0,
      advertiser_id: slotId ?? '',
      ...targeting,
    })
    if (isRefused(reply)) {
      core.report({ ...reply, message: reply.message || '支付失败' })
      return
    }
    const { tid } = orderIn(reply)
    // Some servers send 0 when there is nothing to pay.
    if (tid && tid !== '0') {
      // The member still has to pay, so the success toast and the reload below are skipped.
      moveToCashier({ tid, success_to: 'advertiser/index' })
      return
    }
    core.toast('购买成功', undefined, 'success')
    // The reload also lets usePackages allocate contacts if the payload names a pending order.
    void loadPackageList()
    reopen.restart()
  })

  async function onConfirmPay() {
    const chosen = selectedPackage.value
    // Package and slot are read before the dialog opens, so a later change of the selection
    // doesn't alter the order.
    const slotId = currentAdSlot.value?.id
    // The first condition that applies wins, so one tap shows one message. Without a package
    // isBlocked is false, and the next branch asks for one.
    if (isBlocked(chosen))
      core.guardIosProductPayment()
    else if (!chosen)
      core.toast('请选择套餐')
    else if (agreement.value.title && agreement.value.url && !agreementChecked.value)
      core.toast('请先阅读并勾选服务协议')
    else if (disableHint(chosen))
      core.toast(disableHint(chosen))
    else if (paySubmitting.value)
      return
    else if (chosen.fansNum > 0)
      pending.value = { packageId: chosen.id, slotId }
    else if (await core.confirm(buildPayConfirmContent(chosen), '确认购买', { confirmText: '确认支付', cancelText: '取消', ask: true }))
      await createOrder(chosen, slotId)
  }

  async function confirmFriendFilters() {
    const { packageId, slotId } = pending.value ?? {}
    // Looked up again by id, since a reload may have changed or removed the package while the
    // sheet was open.
    const chosen = packages.value.find(({ id }) => id === packageId)
    if (!chosen) {
      core.toast('套餐数据异常')
      closeFriendFilterPopup()
      return
    }
    if (isBlocked(chosen)) {
      core.guardIosProductPayment()
      return
    }
    // A copy, so the targeting that is ordered is the one that the dialog showed.
    const chosenFilters = { ...filters.value }
    // Declining leaves the sheet open, and the member can change the filters and try again.
    if (!await core.confirm(buildPayConfirmContent(chosen, chosenFilters), '确认购买', { confirmText: '确认支付', cancelText: '返回修改', ask: true }))
      return
    closeFriendFilterPopup()
    await createOrder(chosen, slotId, chosenFilters)
  }

  return { paySubmitting, isBlocked, friendFilterPopupVisible, closeFriendFilterPopup, onConfirmPay, confirmFriendFilters }
}
