import { computed, shallowRef, watch } from 'vue'
import { core } from '@/core'
import { useDelay } from '@/composables/useDelay'

const cacheName = 'SystemSplashData'
const keepDelay = 1000

/** The welcome pictures; the phone keeps a copy for a start without a network. */
export function useSplashPictures() {
  const kept = shallowRef(core.cachereadsync<string[]>(cacheName, []))
  const configured = computed(() => core.system.runshow.data)
  const isSplash = () => ['splash', ''].includes(core.system.runshow.type)
  const pictures = computed(() => core.networkState ? configured.value : kept.value)

  /** The pictures on the screen come first. */
  const { restart: keepSoon, cancel } = useDelay(keep, keepDelay)
  watch(() => core.networkState && isSplash() && configured.value, addresses => addresses ? keepSoon() : cancel(), { immediate: true })

  async function keep() {
    const addresses = configured.value
    const files = (await Promise.all(addresses.map(download))).filter(file => file !== undefined)
    // When none can be had, the server may be away: the copies of the last time are still good.
    const isAway = addresses.length > 0 && !files.length
    if (isAway || addresses !== configured.value)
      return
    kept.value = files
    core.cacheset(cacheName, files)
  }

  return { pictures }
}

/** As an address that needs no network; undefined when it can't be had. */
async function download(address: string): Promise<string | undefined> {
  if (!address.startsWith('http'))
    return undefined
  try {
    const reply = await fetch(address)
    return reply.ok ? await asDataUrl(await reply.blob()) : undefined
  }
  catch {
    return undefined
  }
}

function asDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}
