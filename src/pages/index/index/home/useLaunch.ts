import { nextTick, ref, watch } from 'vue'
import { core } from '@/core'
import { positiveInteger } from '@/shared/positiveInteger'
import { rememberReferrer } from '@/core/referrer'
import { returnAddress } from '@/core/signInReturn'
import { decoded } from '@/platform/decoded'
import { launchTarget } from '@/platform/launch'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'

const promptDelay = 120

/** What the home page was opened with: a tab, a page to go on to, a referrer, a group's invitation. */
export function useLaunch() {
  const tab = ref('')
  /** opened once the member's home page is ready */
  const redirect = ref('')

  onLoad((query) => {
    tab.value = query.nk ?? ''
    redirect.value = decoded(query.rd ?? '')
    const { q, ...own } = query
    rememberReferrer(own)
    // A scanned address that names nobody leaves the page's own referrer in place.
    if (q)
      rememberReferrer({ q })
    whenInited(() => {
      openInvitation(query)
      askVisitor()
    })
  })

  return { tab, redirect }
}

export type Launch = ReturnType<typeof useLaunch>

function whenInited(run: () => void) {
  if (core.inited)
    return run()
  const stop = watch(() => core.inited, () => {
    stop()
    run()
  })
}

/** Leads on to the group that somebody's link or code invites to. */
function openInvitation({ gid: id, invite_uid, fromuid, invite_source }: Record<string, string>) {
  const gid = positiveInteger(id)
  if (!gid)
    return
  const inviter = positiveInteger(invite_uid) || positiveInteger(fromuid) || positiveInteger(storage.get('redirect_fromuid'))
  const source = [invite_source, storage.get('redirect_group_invite_source')]
    .map(value => String(value ?? '').trim().toLowerCase())
    .find(value => value === 'link' || value === 'scan') ?? 'link'
  core.navito('group/detail', { gid, fromuid: inviter, invite_uid: inviter, invite_source: source })
}

/** Somebody who was invited should sign in with the invitation. A member's mark waits for a later visit without a sign-in. */
async function askVisitor() {
  if (core.userinfo.uid || !positiveInteger(storage.get('launch_require_login_prompt')))
    return
  storage.remove('launch_require_login_prompt')
  /** the member's card or the like that a link has opened above the home page */
  const target = launchTarget()
  await nextTick()
  setTimeout(() => {
    core.presentLoginConfirmModal({
      title: '请先登录',
      content: '检测到邀请参数，请先登录后继续。',
      authNav: { fromuid: core.agentid, ...target && { rd: returnAddress(target) } },
    })
  }, promptDelay)
}
