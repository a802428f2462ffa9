/*
 * Reads the page of members nearby, decides whether the profile editor is open, and replaces the
 * default share details if the reply brings its own.
 */
import { ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import type { NearbyPage } from './nearby.dto'

export function useNearbyPage() {
  const { data, failed, load } = usePageData(() => core.get<NearbyPage>('ranking/nearby'))
  const editing = ref(false)
  const shareinfo = ref(core.initshare('附近的人', ''))

  async function open(editinfo = '') {
    const page = await load()
    if (!page)
      return
    // An incomplete profile opens the editor regardless of the link; a complete one needs
    // `editinfo` to be "1".
    editing.value = page.nearinfo.status !== 1 || editinfo === '1'
    if (page.shareinfo) {
      const { title, url, cover, desc } = page.shareinfo
      shareinfo.value = core.initshare(title, url, cover, desc)
    }
  }

  onLoad(({ editinfo }) => open(editinfo))
  return { data, failed, open, load, editing, shareinfo }
}
