import { ref, type ShallowRef, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import { useLatestRequest } from './useLatestRequest'

/**
 * What a page shows, when one reply brings it. A refusal is told and ends the page, unless it leads elsewhere; a
 * failed call leaves what is there, and `failed` is for a page that has nothing yet. `initial` stands in until then.
 */
export function usePageData<Data extends object, Args extends unknown[] = [], Initial extends Data | undefined = undefined>(
  fetch: (...args: Args) => Promise<Data | ServerReply>,
  initial?: Initial,
) {
  const data = shallowRef<Data | undefined>(initial)
  const loaded = ref(false)
  const failed = ref(false)
  const { page, setTitle } = usePage()
  const requests = useLatestRequest()

  /** Gives what has arrived, unless it was refused, failed or came too late. */
  async function load(...args: Args): Promise<Data | undefined> {
    const isLatest = requests.begin()
    failed.value = false
    const reply = await fetch(...args).catch((error: unknown) => {
      // The core has shown a failed call already.
      if (!(error instanceof CallFailed))
        console.error('A page could not be read:', error)
    })
    if (!isLatest())
      return
    failed.value = !reply && !loaded.value
    if (!reply)
      return
    if (core.isServerReply(reply)) {
      core.report(reply, true, { page: page.id, isReadOnly: true })
      return
    }
    const arrived = reply as Data
    data.value = arrived
    loaded.value = true
    if ('title' in arrived && typeof arrived.title === 'string' && arrived.title)
      setTitle(arrived.title)
    return arrived
  }

  // With something to start from, there always is a record.
  type Shown = Initial extends undefined ? Data | undefined : Data
  return { data: data as ShallowRef<Shown>, loaded, failed, load }
}
