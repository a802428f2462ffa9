/*
 * Lets the page in the web frame control the app through window messages. `receive` checks the
 * sender first and the shape of the message second, then runs the action registered under the
 * event name. A name without an action can still open a page of the app, if the data contain one.
 */
import { useEventListener } from '@vueuse/core'
import type { ShallowRef } from 'vue'
import { core } from '@/core'
import { isOwnServer } from '@/core/credentials'
import { inPlace, onTop, relaunch } from '@/core/openModes'
import { emit } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { isRecord } from '@/shared/values'
import { openCashier } from '@/utils/money/cashier'

/** A message from a page of the site to the app. */
interface WebPageMessage {
  eventName?: string
  data?: WebPageData
}

interface WebPageData {
  index?: number
  key?: string
  redirect?: string
  tid?: string
  chatid?: number | string
  chatType?: string
  page?: string
  param?: Record<string, unknown>
  naviType?: number
}

/**
 * A reply without a policy doesn't block the purchase; only an explicit `true` does.
 */
interface PurchaseReply {
  iosProductPaymentPolicy?: { purchaseBlocked?: boolean, message?: string, webPurchaseUrl?: string }
}

/**
 * Handles the messages that the page in the frame posts: `{ name: 'postMessage', detail: { eventName, data } }`. Only
 * pages of the site may control the app, not other sites or windows.
 */
export function useWebMessages(frame: ShallowRef<HTMLIFrameElement | null>): void {
  const { isOnTop } = usePage()

  const actions: Record<string, (data: WebPageData) => unknown> = {
    checkoutBar({ index, key }) {
      emit('checkoutBar', { index, key })
      void core.back()
    },
    login: ({ redirect }) => core.navito('auth/index', { rd: redirect }, inPlace),
    pay,
    scanCode: () => core.scan(),
    velmoraHome: () => core.navito('index/index', {}, relaunch),
    mallHome: () => core.navito('mall/index', {}, inPlace),
    velmoraDialog: ({ chatid, chatType }) => core.navito('dialog/index', { cid: chatid, type: chatType || 'normal' }, inPlace),
  }

  async function pay({ tid = '', redirect }: WebPageData) {
    const { iosProductPaymentPolicy: policy } = await core.get<PurchaseReply>('credit/defray', { tid })
    // The member may have left the page during the request. A blocked purchase is reported even
    // then, but the cashier opens only if this page is still on top.
    if (policy?.purchaseBlocked === true)
      core.guardIosProductPayment({ message: policy.message, webUrl: policy.webPurchaseUrl })
    else if (isOnTop())
      openCashier({ tid, tp: redirect }, inPlace)
  }

  function receive({ source, origin, data: message }: MessageEvent<unknown>) {
    // Sandboxed pages of any site have the origin "null".
    const isSite = origin.startsWith('http') && isOwnServer(origin)
    // `contentWindow` is null for a frame outside the document, and so is the source of some
    // messages; testing `source` first keeps two nulls from matching. The frame is read for each
    // message, because it may be mounted after the listener.
    if (!source || source !== frame.value?.contentWindow || !isSite)
      return
    if (!isRecord(message) || message.name !== 'postMessage' || !isRecord(message.detail))
      return
    const { eventName, data = {} } = message.detail as WebPageMessage
    if (!eventName)
      return
    // A plain lookup would also find inherited members: "constructor" would yield a function of
    // `Object`. With `hasOwn` such a name counts as unknown and falls through to `data.page`,
    // where a missing or zero `naviType` means `onTop`.
    const act = Object.hasOwn(actions, eventName) ? actions[eventName] : undefined
    if (act)
      act(data)
    else if (data.page)
      core.navito(data.page, data.param, data.naviType || onTop)
  }

  useEventListener(window, 'message', receive)
}
