import { computed, ref } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import type { ApplicationProfile, ApplicationReply } from './distribution.dto'

export const reviewStates = { waiting: 0, approved: 1, refused: 2 }

/**
 * An application for a role that earns commissions: its status, or the form for a new one. `missing` returns what the
 * form still lacks besides the name; a role without `missing` has no form, and the server decides by itself.
 */
export function useApplication(route: string, missing?: (profile: ApplicationProfile) => string | undefined) {
  const { data: reply, failed, load: ask } = usePageData<ApplicationReply>(() => core.get(route))
  const profile = ref<ApplicationProfile>({})
  const remark = ref('')
  const isWriting = ref(false)
  const unsaved = useUnsaved(() => [profile.value, remark.value])
  const { busy, runExclusive } = unsaved

  const application = computed(() => reply.value?.applyinfo)
  // Some servers send a text.
  const status = computed(() => Number(application.value?.status))

  async function load() {
    const arrived = await ask()
    if (!arrived)
      return
    const { userinfo, applyinfo } = arrived
    if (!userinfo.mobile)
      return core.toast('请先绑定手机号', 'bind/mobile')
    const hasApplied = applyinfo.id > 0
    profile.value = { ...hasApplied ? applyinfo.profile ?? applyinfo : userinfo }
    isWriting.value = !hasApplied && missing !== undefined
    unsaved.markSaved()
  }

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

  onLoad(load)
  return { reply, failed, load, application, status, profile, remark, isWriting, busy, submit }
}

export type Application = ReturnType<typeof useApplication>
