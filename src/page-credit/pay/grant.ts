import { core } from '@/core'
import { isRecord } from '@/core/records'
import { request } from '@/platform/http'

/** Flow tickets that a payment earned. */
export interface Grant {
  tokens: number
  amount_fen: number
  ratio_snapshot: number
}

const whole = (value: unknown) => Number.parseInt(String(value), 10) || 0

/** Asks the grant service, which lies beside the site's other routes. No answer in time means no grant. */
export async function queryGrant(tid: string, signal: AbortSignal): Promise<Grant | undefined> {
  const url = core.url().replace('/m/velmora?', '/velmora-ext/redpacket-grant/result?')
  try {
    const { data } = await request({ url, data: { tid }, headers: { 'X-AUTH-TOKEN': core.userinfo.token }, timeout: 4000, signal })
    const tokens = isRecord(data) && data.type === 'success' ? whole(data.granted) : 0
    if (isRecord(data) && tokens > 0)
      return { tokens, amount_fen: whole(data.amount_fen), ratio_snapshot: whole(data.ratio_snapshot) }
  }
  catch {
    // Nobody misses a present that wasn't announced.
  }
}
