import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { onLoad, usePage } from '@/platform/pages'
import { askRewardAd } from './api'
import { readConfig } from './config'
import { logConfig } from './log'
import { useAdverts } from './useAdverts'
import { useFeed } from './useFeed'
import { useFigures } from './useFigures'
import { useRewardVideo } from './useRewardVideo'
import { useStayReward } from './useStayReward'

/** Prefixes that `core.navito` supports besides the app's own pages. */
const linkPrefixes = /^(?:https?|auth|top|core|tel|file|weapp|wap|location|net):/i

export function useAdv() {
  const { scrollTo, scrollElement, setTitle } = usePage()
  const adConfig = shallowRef(readConfig())
  const state = ref<'loading' | 'failed' | 'running'>('loading')
  /** A finger is on the feed, which must not scroll then. */
  const isTouched = ref(false)

  const config = () => adConfig.value
  const figures = useFigures(() => config().daily_task_count)
  const video = useRewardVideo(config, figures)
  const stay = useStayReward(config, (result) => {
    video.addStay(result.personal_value ?? 0)
    figures.applyResult(result)
  })
  const adverts = useAdverts()
  const feed = useFeed({
    config,
    onRemoved: adverts.release,
    onAdded: showEnd,
  })

  /** Scrolls to the end after the new items are laid out. Measuring earlier would force a second layout. */
  function showEnd() {
    requestAnimationFrame(() => requestAnimationFrame(() => isTouched.value || scrollTo(scrollElement()?.scrollHeight ?? 0, true)))
  }

  async function loadConfig() {
    state.value = 'loading'
    const answer = await askRewardAd<Record<string, unknown>>('getConfig')
    state.value = answer ? 'running' : 'failed'
    if (!answer)
      return
    if (!answer.refusal) {
      adConfig.value = readConfig(answer.payload)
      logConfig(config())
      setTitle(config().pageTitle)
      video.restart()
      stay.resetStayRewardCountdown()
    }
    void feed.startCycleMessages()
  }

  function openFloatLink() {
    // Browsers ignore control characters in an address.
    const link = config().float_link_url.replace(/\p{Cc}/gu, '')
    if (/^[a-z][\w+.-]*:/i.test(link) && !linkPrefixes.test(link))
      core.toast('链接无效')
    else
      core.navito(/^\/(?:pages\/|page-)/.test(link) ? link : link.replace(/^\/+/, ''))
  }

  onLoad(loadConfig)

  return { adConfig, state, isTouched, loadConfig, openFloatLink, figures, video, stay, feed, adverts }
}
