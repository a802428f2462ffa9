import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import type { ApplicationProfile, ApplicationReply } from './distribution.dto'

export const reviewStates = { waiting: 0, approved: 1, refused: 2 }

/**
 * An application for a role that earns commissions: its status, or the form for a new one. `missing` returns what the
 * form still lacks besides the name; a role without `missing` has no form.
 */
export function useApplication(route: string, missing?: (profile: ApplicationProfile) => string | undefined) {
  const { data: reply, failed, load: ask } = usePageData<ApplicationReply, [Record<string, unknown>?]>(fields => core.get(route, fields))
  const profile = ref<ApplicationProfile>({})
  const remark = ref('')
  const isWriting = ref(false)
  const hasApplied = ref(false)
  const { busy, runExclusive } = useBusy()
  const unsaved = useUnsaved(() => [profile.value, remark.value])

  const application = computed(() => reply.value?.applyinfo)
  // Some servers send a text.
  const status = computed(() => Number(application.value?.status))
  /** The member has yet to apply. */
  const isNew = computed(() => status.value === reviewStates.waiting && !hasApplied.value)

  async function load(fields?: Record<string, unknown>) {
    const arrived = await ask(fields)
    if (!arrived)
      return
    const { userinfo, applyinfo } = arrived
    if (!userinfo.mobile)
      return core.toast('请先绑定手机号', 'bind/mobile')
    hasApplied.value = applyinfo.id > 0 || fields !== undefined
    profile.value = { ...hasApplied.value ? applyinfo.profile ?? applyinfo : userinfo }
    isWriting.value = !hasApplied.value && missing !== undefined
    unsaved.markSaved()
  }

  /** Applies for a role without a form. On some sites opening the page already counts as applying; a second request is harmless there. */
  const apply = () => runExclusive(() => load({ submitapply: 'true' }))

  function submit() {
    const error = profile.value.realname?.trim() ? missing?.(profile.value) : '请输入您的真实姓名'
    if (error)
      return core.toast(error)
    return runExclusive(async () => {
      const answer = await core.post<ServerReply>(route, { profile: profile.value, remark: remark.value, submitapply: 'true' })
      if (core.isSuccess(answer))
        unsaved.markSaved()
      core.report(answer)
    })
  }

  onLoad(() => load())
  return { reply, failed, load, application, status, profile, remark, isWriting, isNew, busy, submit, apply }
}

export type Application = ReturnType<typeof useApplication>
