/*
 * Loads the terms for joining, tells whether the member can submit, and carries out the joining.
 * `submit` checks the terms again, then saves the required privacy settings, and posts the
 * application only when both are in place. Success is marked in the local terms without another
 * load. Leaving through `openRequirement` marks the terms as outdated, so the next show loads them
 * again.
 */
import { computed, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { isRefusal } from '../planReply'
import { configOf, joinError, noticeOf, type PlanTerms, readTerms } from './planTerms'

type Switch = 'talk_private' | 'validation_apply'

/** Joining requires these settings: strangers may write to the member, and add them as a friend without asking. */
const settings: [Switch, 0 | 1][] = [['talk_private', 1], ['validation_apply', 0]]

/** Throws an error with the message to show if the server refuses. */
async function ensureSetting([setkey, setvalue]: [Switch, 0 | 1]) {
  // Saved values are kept in `core.userset`, so a second attempt sends only the settings that are
  // still missing.
  if (core.userset[setkey] === setvalue)
    return
  const reply = await core.post<ServerReply | null>('member/setting', { setkey, setvalue, savespset: 'true' })
  const isSaved: boolean = core.isSuccess(reply)
  if (!isSaved)
    throw new Error(String(reply?.message || '隐私设置更新失败'))
  // Both settings are saved at the same time. The current settings are copied after the reply, so
  // that neither call overwrites what the other has stored.
  core.userset = { ...core.userset, [setkey]: setvalue }
}

export function useJoining() {
  const terms = shallowRef<PlanTerms>()
  const failed = ref(false)
  const hasAgreed = ref(false)
  const { busy: submitting, runExclusive } = useBusy()
  const post = idempotentPost(load)
  // Only `openRequirement` sets this, so showing the page for another reason doesn't load the
  // terms again.
  let isOutdated = false

  async function load() {
    failed.value = false
    isOutdated = false
    try {
      const reply = await core.get<ServerReply | null>('recommend/config')
      if (!reply || isRefusal(reply)) {
        core.report(reply)
        // Terms from an earlier load stay usable, so only a page without terms counts as failed.
        failed.value = !terms.value
        return
      }
      const agreedTo = terms.value?.agreement?.url
      terms.value = readTerms(configOf(reply))
      // Consent outlasts a reload only if the agreement's address is unchanged, and `&&=` can't
      // turn a missing consent into a given one.
      hasAgreed.value &&= terms.value.agreement?.url === agreedTo
      const notice = noticeOf(terms.value)
      if (notice)
        core.toast(notice.text, undefined, notice.type)
    }
    catch (error) {
      if (!(error instanceof CallFailed))
        throw error
      failed.value = !terms.value
    }
  }

  onLoad(load)
  // The member may have met a requirement on the page opened from here.
  onShow(() => isOutdated && void load())

  /** Opens a page where the member can meet a requirement. */
  function openRequirement(route: string) {
    isOutdated = true
    core.navito(route)
  }

  const canSubmit = computed(() => terms.value !== undefined && !submitting.value && !joinError(terms.value, hasAgreed.value))

  const submit = () => runExclusive(async () => {
    // The payment guard is asked only if joining costs something; if it returns true, nothing is
    // sent.
    if (!terms.value || (terms.value.price > 0 && core.guardIosProductPayment()))
      return
    const reason = joinError(terms.value, hasAgreed.value)
    if (reason)
      return core.toast(reason)
    try {
      // One failure is enough to stop the joining, although the other setting may still be saved.
      await Promise.all(settings.map(ensureSetting))
    }
    catch (error) {
      // The core already shows a message for failed calls.
      if (!(error instanceof CallFailed))
        core.toast((error as Error).message || '隐私设置更新失败，请重试')
      return
    }
    const reply = await post<ServerReply>('recommend/plan', { agree_agreement: Number(hasAgreed.value) })
    if (isRefusal(reply))
      return void core.report(reply)
    // A new object is needed, because a `shallowRef` doesn't notice changes within its value.
    terms.value = { ...terms.value, isMember: true }
    core.toast(String(reply.message || '加入名片池成功'), 'recommend/index', 'success')
  })

  return { terms, failed, load, hasAgreed, submitting, canSubmit, submit, openRequirement }
}
