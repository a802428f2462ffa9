import { computed, shallowRef, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'

const CACHE_KEY = 'SystemSplashData'
/** ms before the pictures are downloaded, so that those on the screen load first */
const DOWNLOAD_DELAY = 1000

/** The pictures of the welcome page. The phone stores a copy for starts without a network. */
export function useSplashPictures() {
  const kept = shallowRef(core.cachereadsync<string[]>(CACHE_KEY, []))
  const configured = computed(() => core.system.runshow.data)
  const isSplash = () => ['splash', ''].includes(core.system.runshow.type)
  const pictures = computed(() => core.networkState ? configured.value : kept.value)

  const { restart: storeSoon, cancel } = useDelay(store, DOWNLOAD_DELAY)
  watch(() => core.networkState && isSplash() && configured.value, addresses => addresses ? storeSoon() : cancel(), { immediate: true })

  async function store() {
    const addresses = configured.value
    const files = (await Promise.all(addresses.map(download))).filter(file => file !== undefined)
    // If none could be downloaded, the server may be unreachable, so keep the previous copies.
    const isUnreachable = addresses.length > 0 && !files.length
    if (isUnreachable || addresses !== configured.value)
      return
    kept.value = files
    core.cacheset(CACHE_KEY, files)
  }

  return { pictures }
}

/** Returns the picture as a data URL, or undefined if the download fails. */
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
