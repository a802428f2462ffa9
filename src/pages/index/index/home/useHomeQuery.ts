import { nextTick, ref, watch } from 'vue'
import { core } from '@/core'
import { firstPage } from '@/core/peerLink'
import { rememberReferrer } from '@/core/referrer'
import { returnAddress } from '@/core/signInReturn'
import { INVITE_SOURCE_KEY, LOGIN_PROMPT_KEY, REFERRER_KEY } from '@/core/storageKeys'
import { decoded } from '@/platform/decoded'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'

/** ms before the login prompt, so that the page can appear first */
const PROMPT_DELAY = 120

/** The query with which the home page was opened: a tab, a page to continue with, a referrer, or an invitation to a group. */
export function useHomeQuery() {
  const tab = ref('')
  /** address to open once the member's home page is ready */
  const redirect = ref('')

  onLoad((query) => {
    tab.value = query.nk ?? ''
    redirect.value = decoded(query.rd ?? '')
    const { q, ...own } = query
    rememberReferrer(own)
    // A scanned address without a referrer keeps the one from the page's own query.
    if (q)
      rememberReferrer({ q })
    whenInited(() => {
      openInvitation(query)
      askVisitor()
    })
  })

  return { tab, redirect }
}

export type Launch = ReturnType<typeof useHomeQuery>

function whenInited(run: () => void) {
  if (core.inited)
    return run()
  const stop = watch(() => core.inited, () => {
    stop()
    run()
  })
}

/** Opens the group of an invitation by link or QR code. */
function openInvitation({ gid: id, invite_uid, fromuid, invite_source }: Record<string, string>) {
  const gid = positiveInteger(id)
  if (!gid)
    return
  const inviter = positiveInteger(invite_uid) || positiveInteger(fromuid) || positiveInteger(storage.get(REFERRER_KEY))
  const source = [invite_source, storage.get(INVITE_SOURCE_KEY)]
    .map(value => String(value ?? '').trim().toLowerCase())
    .find(value => value === 'link' || value === 'scan') ?? 'link'
  core.navito('group/detail', { gid, fromuid: inviter, invite_uid: inviter, invite_source: source })
}

/**
 * Asks an invited visitor to sign in, so that the invitation is credited. For members the flag stays until a later visit
 * without an account.
 */
async function askVisitor() {
  if (core.userinfo.uid || !positiveInteger(storage.get(LOGIN_PROMPT_KEY)))
    return
  storage.remove(LOGIN_PROMPT_KEY)
  /** the page that the link has opened above the home page, such as a member's profile */
  const target = firstPage()
  await nextTick()
  setTimeout(() => {
    core.presentLoginConfirmModal({
      title: '请先登录',
      content: '检测到邀请参数，请先登录后继续。',
      authNav: { fromuid: core.agentid, ...target && { rd: returnAddress(target) } },
    })
  }, PROMPT_DELAY)
}
