/*
 * Drives the prompt that asks a member to sign in. While its component is mounted, `present` is
 * registered as the handler of login requests; it loads the documents and the sign-in providers
 * first and opens the prompt only afterwards. Refusing runs the request's `cancel`, whereas both
 * ways of signing in close the prompt and navigate with the request's `authNav`.
 */
import { computed, onMounted, onUnmounted, ref, shallowRef } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { useOverlay } from '@/composables/useOverlay'
import { core } from '@/core'
import type { AuthNav, LoginConfirmRequest } from '@/core/loginPrompt'
import { registerLoginConfirmModal } from '@/core/loginPrompt'
import { inPlace } from '@/core/openModes'
import { useEvent } from '@/platform/events'
import { topPage } from '@/platform/pages'
import { providers } from '@/platform/signInProviders'
import { keepDocuments, type SignInDocuments } from '@/utils/signIn/signInDocuments'

interface DocumentsReply {
  agreement?: string | null
  privacy?: string | null
}

const noDocuments: SignInDocuments = { agreement: '', privacy: '' }

export function useLoginPrompt() {
  const request = shallowRef<LoginConfirmRequest>({})
  const open = ref(false)
  const documents = shallowRef(noDocuments)
  const isagree = ref(true)
  const canUseWeixin = ref(false)
  /** id of the page that the member left to read a document. The prompt appears again on return. */
  const readingFrom = ref<number>()

  const hasDocuments = computed(() => !!(documents.value.agreement || documents.value.privacy))
  // Reading a document leaves `open` true and only hides the prompt. If it was left from page 7,
  // it is hidden while page 9 is on top and visible again once page 7 is.
  const visible = computed(() => open.value && (!readingFrom.value || topPage()?.id === readingFrom.value))

  const prompts = useLatestRequest()

  async function present(next: LoginConfirmRequest) {
    const isLatest = prompts.begin()
    const [reply, accounts] = await Promise.all([core.get<DocumentsReply>('auth', undefined, { mask: true, appWide: true }), providers()])
    // A newer request may have begun during the loading. The older one must stop before it touches
    // any state, or it would replace the newer `request` and its `cancel`.
    if (!isLatest())
      return

    request.value = next
    canUseWeixin.value = !core.system.auditmode.status && accounts.includes('weixin')
    readingFrom.value = undefined
    if (core.isServerReply(reply)) {
      documents.value = noDocuments
      core.report(reply, true)
    }
    else {
      documents.value = { agreement: reply.agreement || '', privacy: reply.privacy || '' }
      keepDocuments(documents.value)
    }
    // With a document to read, the member has to agree first. With none, which includes an error
    // reply, this starts as true and `signInWithWeixin` isn't held up.
    isagree.value = !hasDocuments.value
    open.value = true
  }

  function close() {
    open.value = false
  }

  function refuse() {
    request.value.cancel?.()
    close()
  }

  function waitForReader() {
    readingFrom.value = topPage()?.id
  }

  function signIn(query: AuthNav) {
    close()
    core.navito('auth/index', { act: 'login', ...query }, inPlace)
  }

  function signInWithWeixin() {
    if (hasDocuments.value && !isagree.value) {
      core.toast('请先同意用户注册协议')
      return
    }
    core.pendingAutoWxLogin = true
    // `isagree` comes after the spread, so a field of that name in `authNav` can't replace the
    // member's choice; `autoWx` comes before it and can be replaced.
    signIn({ autoWx: '1', ...request.value.authNav, isagree: isagree.value })
  }

  let unregister = () => {}
  onMounted(() => unregister = registerLoginConfirmModal(present))
  onUnmounted(() => unregister())
  useOverlay(() => visible.value, refuse)
  // The member may have signed in with another tab.
  useEvent('userLogin', close)

  return {
    request,
    visible,
    documents,
    isagree,
    canUseWeixin,
    refuse,
    waitForReader,
    signInWithWeixin,
    signInOtherwise: () => signIn({ ...request.value.authNav }),
  }
}
