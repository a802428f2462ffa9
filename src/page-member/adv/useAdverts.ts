/*
 * Handles load, close and error events of adverts in the feed. An error is normalised and checked
 * against a registry, and only a new kind of failure is logged and perhaps shown as a toast. The
 * registry lasts as long as the surrounding scope, and `release` lets the feed's owner drop
 * removed items from it.
 */
import { onScopeDispose } from 'vue'
import { core } from '@/core'
import { waterfallErrorToasts } from './errorTexts'
import { createWaterfallDiagnosticRegistry } from './feedAds/diagnostics'
import { normalizeWechatAdError } from './feedAds/errors'
import type { DailySurpriseMessage } from './useFeed'

/** Logs the events of adverts in the feed, and reports each error of an advert unit only once. */
export function useAdverts() {
  const registry = createWaterfallDiagnosticRegistry()
  onScopeDispose(registry.reset)

  function onWaterfallAdError(message: DailySurpriseMessage, detail: { errCode: number, errMsg: string }) {
    if (message.type !== 'waterfall')
      return
    const { id, adpid } = message
    const error = normalizeWechatAdError({ detail })
    if (!registry.record(id, adpid, error).first)
      return
    console.error('[广告错误][瀑布流]', { scene: 'waterfall', id, adpid, code: error.errCode, message: error.errMsg || '未知错误', detail })
    // Without a readable code the lookup uses 0, which has no text, so the error is only logged.
    const text = waterfallErrorToasts[error.errCode ?? 0]
    if (text)
      core.toast(text)
  }

  const onWaterfallAdLoad = ({ id }: DailySurpriseMessage) => console.info('[rewardad] waterfall load', id)
  const onWaterfallAdClose = ({ id }: DailySurpriseMessage) => console.info('[rewardad] waterfall close', id)

  return { onWaterfallAdLoad, onWaterfallAdClose, onWaterfallAdError, release: registry.release }
}
