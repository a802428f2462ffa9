import { computed, shallowRef } from 'vue'
import type { AdSlotConfig, AdSlotItem } from '@/components/adverts/advs/advs.dto'
import { core } from '@/core'
import { isRecord } from '@/shared/values'
import { isRefusal } from '../planReply'

/** The id of the plan's own adverts on the server. */
const PLAN_ADVERTS_ID = 8

/**
 * Servers wrap the adverts in different ways, or send a single one without a list.
 * @shaped
 */
function readAdverts(reply: unknown): AdSlotItem[] {
  // An advert has a type of its own, which is no refusal.
  const isAdvert = isRecord(reply) && Boolean(reply.pic || reply.content)
  if (!reply || (isRefusal(reply) && !isAdvert))
    return []
  const sent = core.isSuccess(reply) ? reply.data ?? reply.redirect ?? [] : reply
  const adverts = isRecord(sent) && sent.data ? sent.data : sent
  if (Array.isArray(adverts))
    return adverts as AdSlotItem[]
  return isRecord(adverts) && Object.keys(adverts).length ? [adverts as unknown as AdSlotItem] : []
}

/** The adverts above the lists: the plan's own, else those at the top of the site's main page. */
export function useBanner() {
  const own = shallowRef<AdSlotItem[]>([])
  const main = shallowRef<AdSlotItem[]>([])

  async function loadMain() {
    main.value = (await core.cachecloud<AdSlotConfig>('advs', true))?.maintop ?? main.value
  }

  async function loadOwn() {
    own.value = readAdverts(await core.get('advs/getById', { id: PLAN_ADVERTS_ID }))
  }

  const banner = computed(() => own.value.length ? own.value : main.value)
  return { banner, loadBanner: () => Promise.all([loadMain(), loadOwn()]) }
}
