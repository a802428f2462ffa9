import { computed, shallowRef } from 'vue'
import type { AdSlotConfig, AdSlotItem } from '@/components/adverts/advs/advs.dto'
import { core } from '@/core'
import { isRecord } from '@/shared/values'
import { isRefusal } from '../payload'

/** The plan's own adverts at the server. */
const OWN_ADVERTS = 8

/**
 * Servers wrap them in different ways, or send the one that there is.
 * @shaped
 */
export function readAdverts(reply: unknown): AdSlotItem[] {
  if (!reply || isRefusal(reply))
    return []
  const sent = core.isSuccess(reply) ? reply.data ?? reply.redirect ?? [] : reply
  const adverts = isRecord(sent) && sent.data ? sent.data : sent
  if (Array.isArray(adverts))
    return adverts as AdSlotItem[]
  return isRecord(adverts) && Object.keys(adverts).length ? [adverts as unknown as AdSlotItem] : []
}

/** What stands above the lists: the plan's own adverts, or else those of the site's main place. */
export function useBanner() {
  const own = shallowRef<AdSlotItem[]>([])
  const main = shallowRef<AdSlotItem[]>([])

  async function loadMain() {
    main.value = (await core.cachecloud<AdSlotConfig>('advs', true))?.maintop ?? main.value
  }

  async function loadOwn() {
    own.value = readAdverts(await core.get('advs/getById', { id: OWN_ADVERTS }))
  }

  const banner = computed(() => own.value.length ? own.value : main.value)
  return { banner, loadBanner: () => Promise.all([loadMain(), loadOwn()]) }
}
