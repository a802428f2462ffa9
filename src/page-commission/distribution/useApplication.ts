import { computed, ref } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/record'
import { onLoad } from '@/platform/pages'
import { useBusy } from '@/utils/useBusy'
import { usePageData } from '@/utils/usePageData'
import type { ApplicationProfile, ApplicationReply } from './record'

export const states = { waiting: 0, approved: 1, refused: 2 }

/**
 * An application for one of the roles that earn commissions: how far it is, or its form, for which `missing` says what
 * it still lacks beside the name.
 */
export function useApplication(route: string, missing?: (profile: ApplicationProfile) => string | undefined) {
  const { data: reply, failed, load: ask } = usePageData<ApplicationReply>(() => core.get(route))
  const profile = ref<ApplicationProfile>({})
  const remark = ref('')
  const isWriting = ref(false)
  const { busy, alone } = useBusy()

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
  }

  function submit() {
    const lacking = profile.value.realname?.trim() ? missing?.(profile.value) : '请输入您的真实姓名'
    if (lacking)
      return core.toast(lacking)
    return alone(async () => core.report(await core.post<ServerReply>(route, { profile: profile.value, remark: remark.value, submitapply: 'true' })))
  }

  onLoad(load)
  return { reply, failed, load, application, status, profile, remark, isWriting, busy, submit }
}

export type Application = ReturnType<typeof useApplication>
