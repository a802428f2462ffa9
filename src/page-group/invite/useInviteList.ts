import { core } from '@/core'
import { isRecord } from '@/shared/values'
import { usePagedList } from '@/composables/usePagedList'
import type { GroupInviteReply, InviteRow } from './groupInvite.dto'

interface Options {
  params: () => Record<string, unknown>
  /** what a refusal without a reason says */
  refusal: string
  /** Takes what comes beside the rows. */
  take: (data: NonNullable<GroupInviteReply['data']>, page: number) => void
}

/** Who has brought whom into the group. This route tells a refusal by its code. */
export function useInviteList({ params, refusal, take }: Options) {
  return usePagedList<InviteRow>({
    async fetch(page) {
      const asked = params()
      if (!asked.gid) {
        core.toast('无效的群组信息', 'back')
        return
      }
      const reply = await core.get<GroupInviteReply>('group/invite', { ...asked, page })
      const { code, msg, data } = isRecord(reply) ? reply : {} as Partial<GroupInviteReply>
      if (code !== 0) {
        core.toast(msg || refusal)
        return
      }
      if (data)
        take(data, page)
      return { rows: data?.list ?? [], more: data?.has_more === undefined ? undefined : data.has_more > 0 }
    },
    key: row => row.uid || `${row.nickname} ${row.jointime}`,
  })
}
