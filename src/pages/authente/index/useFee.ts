/*
 * Keeps the fee as a number and as display text, both starting at 1 yuan. Cached and fresh replies
 * pass through the same function, so number and text change together.
 */
import { ref } from 'vue'
import { core } from '@/core'
import { formatFeeText } from './realName'

/** The reply of "plugin.authentication.config". */
interface FeeConfig {
  /** yuan */
  fee?: number
  fee_text?: string
}

const CACHE_KEY = 'authentication_config_v1'
/** ms */
const CACHE_LIFETIME = 5 * 60_000

/** The fee for the face check. The cached fee is shown until the server has answered. */
export function useFee() {
  const feeYuan = ref(1)
  const feeText = ref('1元')

  function applyAuthConfig({ fee, fee_text }: FeeConfig) {
    // The negated comparison also turns NaN away, which `fee < 0` would let through. 0 is a valid
    // fee.
    if (fee === undefined || !(fee >= 0))
      return
    feeYuan.value = fee
    feeText.value = fee_text || formatFeeText(fee)
  }

  async function loadAuthConfig() {
    const cached = core.cachereadsync<{ cfg: FeeConfig, ts: number }>(CACHE_KEY)
    if (cached?.cfg?.fee !== undefined && Date.now() - cached.ts < CACHE_LIFETIME)
      applyAuthConfig(cached.cfg)
    // A failed request becomes undefined, so the fee on display stays and the cache isn't
    // overwritten.
    const config = await core.get<FeeConfig>('plugin.authentication.config', {}, { quiet: true }).catch(() => undefined)
    if (config?.fee === undefined)
      return
    applyAuthConfig(config)
    void core.cacheset(CACHE_KEY, { cfg: config, ts: Date.now() })
  }

  return { feeYuan, feeText, loadAuthConfig }
}
