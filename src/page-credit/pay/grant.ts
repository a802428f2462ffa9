import { core } from '@/core'
import { isRecord, toInteger } from '@/core/values'
import { request } from '@/platform/http'

/** Flow tickets that a payment earned. */
export interface Grant {
  tokens: number
  amount_fen: number
  ratio_snapshot: number
}

/** Asks the grant service, which lies beside the site's other routes. No answer in time means no grant. */
export async function queryGrant(tid: string, signal: AbortSignal): Promise<Grant | undefined> {
  const url = core.url().replace('/m/velmora?', '/velmora-ext/redpacket-grant/result?')
  try {
    const { data } = await request({ url, data: { tid }, headers: { 'X-AUTH-TOKEN': core.userinfo.token }, timeout: 4000, signal })
    const tokens = isRecord(data) && data.type === 'success' ? toInteger(data.granted) : 0
    if (isRecord(data) && tokens > 0)
      return { tokens, amount_fen: toInteger(data.amount_fen), ratio_snapshot: toInteger(data.ratio_snapshot) }
  }
  catch {
    // Nobody misses a present that wasn't announced.
  }
}
