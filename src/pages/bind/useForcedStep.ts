import { ref } from 'vue'
import { core } from '@/core'
import { onBackPress, onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'

const relaunch = 2

interface Options {
  /** the page's own route, as the server names it */
  route: string
  isDone: () => boolean
  /** what a member hears who wants to leave before that */
  reason: string
}

/** The server may want this page done before anything else; the home page then opens it with `forceRegister`. */
export function useForcedStep({ route, isDone, reason }: Options) {
  const forceRegister = ref(false)
  let checking = false

  onLoad(query => forceRegister.value = Boolean(query.forceRegister))

  onBackPress(() => {
    const stays = forceRegister.value && !isDone()
    if (stays)
      core.toast(reason)
    return stays
  })

  /** Goes on when the server no longer waits for this page. */
  async function syncForceRegister() {
    if (!forceRegister.value || checking)
      return
    checking = true
    try {
      follow(await core.get<{ redirect?: string }>('appmain'))
    }
    finally {
      checking = false
    }
  }

  function follow(reply: { redirect?: string }) {
    if (core.isServerReply(reply)) {
      // Nobody is left who could do this step, so the page may be left as well.
      forceRegister.value = false
      core.report(reply)
      core.logout()
    }
    else if (!reply.redirect) {
      forceRegister.value = false
      storage.remove('register_force_guard')
      core.navito('index/index', {}, relaunch)
    }
    else if (!reply.redirect.startsWith(route)) {
      storage.set('register_force_guard', 1)
      core.navito(reply.redirect, { forceRegister: 1 }, relaunch)
    }
  }

  return { forceRegister, syncForceRegister }
}
