import { core } from '@/core'
import { shapeOf } from '@/core/shapes'
import { request } from '@/platform/http'

/** Flow tickets that the member gets for a payment. */
export interface Grant {
  tokens: number
  amount_fen: number
  ratio_snapshot: number
}

const answer = shapeOf<{ type: string, granted: number, amount_fen: number, ratio_snapshot: number }>()

/** Asks the grant service, which has its own URL. Without a reply within 4 s there is no grant. */
export async function queryGrant(tid: string, signal: AbortSignal): Promise<Grant | undefined> {
  const url = core.url().replace('/m/velmora?', '/velmora-ext/redpacket-grant/result?')
  try {
    const { data } = await request({ url, data: { tid }, headers: { 'X-AUTH-TOKEN': core.userinfo.token }, timeout: 4000, signal })
    const { type, granted: tokens, amount_fen, ratio_snapshot } = answer.take(data)
    if (type === 'success' && tokens > 0)
      return { tokens, amount_fen, ratio_snapshot }
  }
  catch {
    // The grant is optional, so a failure isn't reported.
  }
}
