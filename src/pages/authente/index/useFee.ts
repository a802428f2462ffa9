import { ref } from 'vue'
import { core } from '@/core'
import { formatFeeText } from './realName'

/** The reply of "plugin.authentication.config". */
interface FeeConfig {
  /** yuan */
  fee?: number
  fee_text?: string
}

const cacheName = 'authentication_config_v1'
const lifetime = 5 * 60_000

/** What the face check costs. The last known fee shows until the server has answered. */
export function useFee() {
  const feeYuan = ref(1)
  const feeText = ref('1元')

  function applyAuthConfig({ fee, fee_text }: FeeConfig) {
    if (fee === undefined || !(fee >= 0))
      return
    feeYuan.value = fee
    feeText.value = fee_text || formatFeeText(fee)
  }

  async function loadAuthConfig() {
    const cached = core.cachereadsync<{ cfg: FeeConfig, ts: number }>(cacheName)
    if (cached?.cfg?.fee !== undefined && Date.now() - cached.ts < lifetime)
      applyAuthConfig(cached.cfg)
    const config = await core.get<FeeConfig>('plugin.authentication.config', {}, { quiet: true }).catch(() => undefined)
    if (config?.fee === undefined)
      return
    applyAuthConfig(config)
    void core.cacheset(cacheName, { cfg: config, ts: Date.now() })
  }

  return { feeYuan, feeText, loadAuthConfig }
}
