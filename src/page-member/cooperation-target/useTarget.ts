import { shallowRef } from 'vue'
import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import { leadsAway } from '@/core/replies'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad } from '@/platform/pages'
import { isRefused } from '@/utils/requests/replyPayload'
import type { CooperationTarget, StoredTarget } from './cooperationTarget.dto'
import { targetOf } from './target'

interface ProfileCategoryTree {
  title?: string
  occupationTags?: Category[]
  industryTags?: Category[]
}

export function useTarget() {
  const { data: trees, failed, load } = usePageData<ProfileCategoryTree>(async () => {
    const reply = await core.get<ProfileCategoryTree | ServerReply>('ranking/profile')
    // The reply's title belongs to another page, so ignore it.
    return core.isServerReply(reply) ? reply : { ...reply as ProfileCategoryTree, title: '' }
  })
  const target = shallowRef<CooperationTarget>()
  const unsaved = useUnsaved(() => target.value)
  const { busy, runExclusive } = unsaved

  async function initData() {
    failed.value = false
    if (!trees.value && !await load())
      return
    try {
      const reply = await core.get<ServerReply | { data?: StoredTarget }>('member/cooperation')
      if (isRefused(reply)) {
        core.report(reply, true)
        failed.value = !leadsAway(reply, true)
        return
      }
      target.value = targetOf(reply.data as StoredTarget | undefined)
      unsaved.markSaved()
    }
    catch (error) {
      failed.value = true
      throw error
    }
  }
  onLoad(initData)

  const doSave = () => runExclusive(async () => {
    const reply = await core.post<ServerReply>('member/cooperation', { ...target.value })
    if (core.isSuccess(reply))
      unsaved.finish(String(reply.message ?? ''))
    else
      core.report(reply)
  })

  return { trees, target, failed, busy, initData, doSave }
}
