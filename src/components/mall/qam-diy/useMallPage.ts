import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { shapeOf } from '@/core/shapes'
import type { DiyPage } from './qamDiy.dto'

/** A page may contain personal data, so the cached copy belongs to one member; 0 stands for a visitor. */
type KeptPage = DiyPage & { uid: number }

/** An earlier version of the app cached pages as the server sent them. */
const keptPage = shapeOf<KeptPage>()

function isPage<Page extends DiyPage>(reply?: Page | ServerReply): reply is Page {
  return Boolean(reply) && !core.isServerReply(reply) && (reply as Page).pagediy.id > 0
}

/** A page of the mall; 0 is its home page. `open` shows the cached page if there is one, `load` requests it from the server. */
export function useMallPage(id = 0) {
  const cacheName = `qam_mall_diy_${id}`
  const page = shallowRef<DiyPage>()
  /** There is no page to show. */
  const failed = ref(false)

  async function open() {
    const kept = keptPage.take(await core.cacheread(cacheName))
    if (isPage(kept) && kept.uid === core.userinfo.uid)
      page.value = kept
    else
      await load()
  }

  async function load() {
    failed.value = false
    const { uid } = core.userinfo
    const reply = await core.get<DiyPage | ServerReply>('mall/diy', { id }).catch((error: unknown): undefined => {
      // The core has told the member about failed calls already.
      if (!(error instanceof CallFailed))
        throw error
    })
    if (reply && isPage(reply)) {
      page.value = reply
      void core.cacheset(cacheName, { ...reply, uid } satisfies KeptPage)
      return
    }
    failed.value = !page.value
    if (core.isServerReply(reply))
      core.report(reply)
    else if (reply)
      core.toast('无可用的渲染数据')
  }

  return { page, failed, open, load }
}
