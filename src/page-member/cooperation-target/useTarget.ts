import { shallowRef } from 'vue'
import type { Category } from '@/components/forms/CategoryCard/categoryCard.dto'
import { usePageData } from '@/composables/usePageData'
import { useUnsaved } from '@/composables/useUnsaved'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isLate } from '@/core/requestOrigin'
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
  /** whether the form shows what the server has stored, not the defaults */
  let isStored = false
  const unsaved = useUnsaved(() => target.value)
  const { busy, runExclusive } = unsaved

  /** Some servers answer with a message if the member hasn't saved anything yet. */
  async function fetchStored(): Promise<StoredTarget | undefined> {
    const reply = await core.get<ServerReply | { data?: StoredTarget } | null>('member/cooperation')
    return reply && !isRefused(reply) ? reply.data as StoredTarget | undefined : undefined
  }

  function show(stored?: StoredTarget) {
    isStored = stored !== undefined
    target.value = targetOf(stored)
    unsaved.markSaved()
  }

  async function initData() {
    failed.value = false
    if (!trees.value && !await load())
      return
    try {
      show(await fetchStored())
    }
    catch (error) {
      failed.value = true
      throw error
    }
  }
  onLoad(initData)

  /** Whether the form may be saved. The message may have been a refusal that has passed, with a record behind it. */
  async function mayReplace(): Promise<boolean> {
    const stored = isStored ? undefined : await fetchStored()
    if (!stored)
      return true
    // Nobody would be asked, which must not count as the wish to see the stored record.
    if (isLate())
      return false
    const isWanted = await core.confirm('之前保存过的设置刚刚才加载到，要用现在填写的内容替换吗？', '已有保存的设置', { confirmText: '替换', cancelText: '查看原设置' })
    if (!isWanted)
      show(stored)
    return isWanted
  }

  const doSave = () => runExclusive(async () => {
    if (!await mayReplace())
      return
    const reply = await core.post<ServerReply>('member/cooperation', { ...target.value })
    if (core.isSuccess(reply))
      unsaved.finish(String(reply.message ?? ''))
    else
      core.report(reply)
  })

  return { trees, target, failed, busy, initData, doSave }
}
