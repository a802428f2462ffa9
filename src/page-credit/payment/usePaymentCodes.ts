import { ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { decoded } from '@/platform/decoded'
import { onLoad, onShow } from '@/platform/pages'
import type { PaymentCodeData } from './payment.dto'

/** ms for which a code is shown before it is replaced */
const CODE_LIFETIME = 60_000

/** The member's own codes, reloaded every minute while the page is open, or the payer of a scanned code. */
export function usePaymentCodes() {
  const { data, failed, load } = usePageData((fields: Record<string, unknown> = {}) => core.get<PaymentCodeData>('credit/payment', fields, { mayBeLost: true }))
  const action = ref('show')
  let paysecret = ''
  const renewal = useDelay(reloadCode, CODE_LIFETIME)

  onLoad(({ act, ps, q }) => {
    action.value = act || 'show'
    paysecret = ps || ''
    // `q` is the whole URL of a scanned code.
    const link = decoded(q ?? '')
    const secret = core.urlParams(link, 'ps')
    if (secret) {
      paysecret = secret
      action.value = core.urlParams(link, 'act') ?? ''
    }
    void open()
  })

  // The member may have topped up meanwhile.
  onShow(() => {
    if (data.value && action.value === 'show')
      reloadCode()
  })

  async function open() {
    if (await load({ act: action.value, paysecret }) && action.value === 'show')
      reloadCode()
  }

  function reloadCode() {
    renewal.restart()
    void load()
  }

  const refresh = () => load({ refresh: 1 })

  return { data, failed, open, action, refresh }
}
