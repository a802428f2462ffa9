import { ref, type ShallowRef, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { leadsAway } from '@/core/replies'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import { useLatestRequest } from './useLatestRequest'

/**
 * Loads the data of a page that consists of one reply. A refusal is shown; one with an empty redirect closes the page.
 * Without a usable reply the current data stays; `failed` is true only if there is none and the member stays here.
 * `initial` is the data until the first reply.
 */
export function usePageData<Data extends object, Args extends unknown[] = [], Initial extends Data | undefined = undefined>(
  fetch: (...args: Args) => Promise<Data | ServerReply | undefined>,
  initial?: Initial,
) {
  const data = shallowRef<Data | undefined>(initial)
  const loaded = ref(false)
  const failed = ref(false)
  const { page, setTitle } = usePage()
  const requests = useLatestRequest()

  /** Gives the loaded data; undefined after a refusal or failure, or if the reply is outdated. */
  async function load(...args: Args): Promise<Data | undefined> {
    const isLatest = requests.begin()
    const before = data.value
    failed.value = false
    const reply = await fetch(...args).catch((error: unknown) => {
      // The core has shown a message for a `CallFailed`.
      if (!(error instanceof CallFailed))
        console.error('The data of a page could not be loaded:', error)
    })
    if (!isLatest())
      return
    if (core.isServerReply(reply)) {
      failed.value = !loaded.value && !leadsAway(reply, true)
      core.report(reply, true, { page: page.id, isReadOnly: true })
      return
    }
    if (!reply || typeof reply !== 'object') {
      failed.value = !loaded.value
      return
    }
    // What the page has saved meanwhile may be newer than the reply.
    if (data.value !== before)
      return load(...args)
    const arrived = reply as Data
    data.value = arrived
    loaded.value = true
    if ('title' in arrived && typeof arrived.title === 'string' && arrived.title)
      setTitle(arrived.title)
    return arrived
  }

  // With initial data, the data is never undefined.
  type Shown = Initial extends undefined ? Data | undefined : Data
  return { data: data as ShallowRef<Shown>, loaded, failed, load }
}
