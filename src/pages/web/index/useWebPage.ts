import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { withoutCredentials } from '@/core/credentials'
import { onLoad, useFrameHistory, usePage } from '@/platform/pages'
import { isWebEntry, webTarget } from './webTarget'

/** The state of a web page that is shown inside the app. */
export function useWebPage({ takesRaw = false } = {}) {
  const title = ref('')
  /** The page has no title that the app may believe, so the host stands there. */
  const showsHost = ref(false)
  const weburl = ref('')
  /** address of the page itself, which may be shared */
  const nativeurl = ref('')
  const showBar = ref(false)
  const loaded = ref(false)
  const frame = shallowRef<HTMLIFrameElement | null>(null)
  const { setTitle } = usePage()
  useFrameHistory()

  onLoad((query) => {
    const target = webTarget(query.url, takesRaw && query.raw === '1')
    if (!target) {
      core.toast('参数错误：无效的地址', 'back')
      return
    }
    if (query.title)
      rename(query.title)
    showBar.value = Boolean(query.bar)
    weburl.value = target.weburl
    nativeurl.value = withoutCredentials(target.nativeurl)
  })

  function rename(text: string, isHost = false) {
    title.value = text
    showsHost.value = isHost
    setTitle(text)
  }

  function arrive() {
    loaded.value = true

    // Only documents of the app's own origin are accessible.
    const page = frame.value?.contentDocument
    // Some sites embed the target in their entry instead of redirecting to it.
    if (page && !isWebEntry(page.location.href))
      nativeurl.value = withoutCredentials(page.location.href)
    if (page?.title && !page.title.startsWith('http'))
      rename(page.title)
    else if (!title.value)
      rename(new URL(nativeurl.value).host, true)
  }

  /** Goes back within the frame, or else closes the page: the browser's history contains the frame's entries after the app's. */
  const goBack = () => history.back()

  return { title, showsHost, weburl, nativeurl, showBar, loaded, frame, arrive, goBack }
}

export type WebPage = ReturnType<typeof useWebPage>
