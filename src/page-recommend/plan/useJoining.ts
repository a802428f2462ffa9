import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'
import { onLoad, onShow } from '@/platform/pages'
import { useBusy } from '@/composables/useBusy'
import { isRefusal } from '../payload'
import { configOf, joinFault, noticeOf, type PlanTerms, readTerms } from './config'

type Switch = 'talk_private' | 'validation_apply'

/** Those whom the plan brings may write to the member, and add them without an application. */
const settings: [Switch, 0 | 1][] = [['talk_private', 1], ['validation_apply', 0]]

/** Throws what is to be told when the server doesn't take it. */
async function ensureSetting([setkey, setvalue]: [Switch, 0 | 1]) {
  if (core.userset[setkey] === setvalue)
    return
  const reply = await core.post<ServerReply | null>('member/setting', { setkey, setvalue, savespset: 'true' })
  const isSaved: boolean = core.isSuccess(reply)
  if (!isSaved)
    throw new Error(String(reply?.message || '隐私设置更新失败'))
  core.userset = { ...core.userset, [setkey]: setvalue }
}

export function useJoining() {
  const terms = shallowRef<PlanTerms>()
  const failed = ref(false)
  const hasAgreed = ref(false)
  const { busy: submitting, alone } = useBusy()
  /** Sent again, a request whose answer was lost is the same one. */
  let requestid = newId()
  let isOutdated = false

  async function load() {
    failed.value = false
    isOutdated = false
    try {
      const reply = await core.get<ServerReply | null>('recommend/config')
      if (!reply || isRefusal(reply)) {
        core.report(reply)
        terms.value ??= readTerms(configOf({}))
        return
      }
      terms.value = readTerms(configOf(reply))
      hasAgreed.value = false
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
  // What was in the way may be done now.
  onShow(() => isOutdated && void load())

  /** A page that clears what is in the way. */
  function openWayOut(route: string) {
    isOutdated = true
    core.navito(route)
  }

  const canSubmit = computed(() => terms.value !== undefined && !submitting.value && !joinFault(terms.value, hasAgreed.value))

  const submit = () => alone(async () => {
    if (!terms.value || (terms.value.price > 0 && core.guardIosProductPayment()))
      return
    const fault = joinFault(terms.value, hasAgreed.value)
    if (fault)
      return core.toast(fault)
    try {
      await Promise.all(settings.map(ensureSetting))
    }
    catch (error) {
      // The core has told of a failed call.
      if (!(error instanceof CallFailed))
        core.toast((error as Error).message || '隐私设置更新失败，请重试')
      return
    }
    const reply = await core.post<ServerReply | null>('recommend/plan', { agree_agreement: Number(hasAgreed.value) }, { requestid })
    requestid = newId()
    if (isRefusal(reply))
      return void core.report(reply)
    terms.value = { ...terms.value, isMember: true }
    core.toast(String(reply?.message || '加入名片池成功'), 'recommend/index', 'success')
  })

  return { terms, failed, load, hasAgreed, submitting, canSubmit, submit, openWayOut }
}
