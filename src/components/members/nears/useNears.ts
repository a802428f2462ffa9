import { useIntervalFn } from '@vueuse/core'
import { reactive, ref, shallowRef, watch } from 'vue'
import { useOwnPosition } from '@/composables/useOwnPosition'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { LOCATION_KEY } from '@/core/storageKeys'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { NearbyMember, NearData, NearsReply } from './nears.dto'

/** With more rows than this the member has scrolled on. */
const FIRST_PAGE = 15

interface NearsProps {
  data?: NearData
  autoInit?: number
}

/**
 * The members nearby. Whoever opens the list also appears in the lists of others, until they leave it. `nearDone` is
 * called after each new list.
 */
export function useNears(props: NearsProps, nearDone: () => void) {
  const { isOnTop } = usePage()
  const selector = reactive({ gender: 0, order: 'distance', occupation: '', tags: [] as string[], lat: '' as number | '', lng: '' as number | '' })
  const occupations = shallowRef<NearData['occupations']>([])
  /** the server knows the member's position */
  const hasPosition = ref(false)
  /** the member has asked to be removed from the lists of others */
  const hasLeft = ref(false)
  const { place, locating, send, forget } = useOwnPosition()
  /** Updates the list at the interval that the site sets; never with 0. */
  const clock = useIntervalFn(update, () => props.data?.interlocation ?? 0, { immediate: false })

  /** the page that was requested last */
  let latest = 1

  const list = usePagedList<NearbyMember>({
    async fetch(page) {
      latest = page
      const requestedGender = selector.gender
      const reply = await core.ask<NearsReply>('ranking/nears', { ...selector, page }, { method: 'POST', stay: true })
      if (!reply)
        return
      const { members, occupations: categories, gender, hasPosition: isKnown } = reply
      occupations.value = categories ?? occupations.value
      // The member may have chosen another gender in the meantime.
      if (selector.gender === requestedGender)
        selector.gender = gender
      hasPosition.value = isKnown
      return { rows: members }
    },
    key: ({ url }) => url,
  })

  /** Reloads the list. Asks the phone for a position if the server has none. */
  async function reload() {
    if (core.userinfo.uid || hasPosition.value)
      await list.refresh()
    if (!hasLeft.value && (!place.value || !hasPosition.value))
      await locate()
  }

  async function locate() {
    if (!core.isSuccess(await send()))
      return
    Object.assign(selector, { lat: place.value?.lat, lng: place.value?.lng })
    hasPosition.value = true
    // Restarts with the current interval.
    clock.pause()
    clock.resume()
    await list.refresh()
  }

  function update() {
    // A reload would reset the scroll position.
    if (!isOnTop() || document.hidden || list.rows.value.length > FIRST_PAGE)
      return
    void ((place.value?.expireAt ?? 0) > Date.now() ? list.refresh() : locate())
  }

  async function doClearExit() {
    if (!await core.confirm('退出后别人也无法通过附近找到你', '清除位置并退出'))
      return
    const reply = await core.post<ServerReply>('ranking/nearby', { clearexit: 'true' })
    core.report(reply)
    if (!core.isSuccess(reply))
      return
    storage.remove(LOCATION_KEY)
    clock.pause()
    hasLeft.value = true
    hasPosition.value = false
    forget()
    Object.assign(selector, { lat: '', lng: '' })
  }

  /** For members without a position, or those who have left the list. */
  function enter() {
    hasLeft.value = false
    return locate()
  }

  watch(() => props.data, (data) => {
    if (!data)
      return
    occupations.value = data.occupations
    selector.gender = data.viewgender
    hasPosition.value = data.hasposition
    list.start({ rows: data.members })
  }, { immediate: true })
  watch(() => props.autoInit, reload)
  watch(list.loading, isLoading => !isLoading && !list.failed.value && latest === 1 && nearDone())
  void reload()

  return { list, selector, occupations, hasPosition, locating, hasLeft, reload, enter, doClearExit }
}
