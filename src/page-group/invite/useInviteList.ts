import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { isRecord } from '@/shared/values'
import type { GroupInviteReply, InviteRow } from './groupInvite.dto'

interface Options {
  params: () => Record<string, unknown>
  /** toast for an error without a message */
  errorText: string
  /** called with each successful reply */
  onData: (data: NonNullable<GroupInviteReply['data']>, page: number) => void
}

/** The list of inviters or invited members. Unlike other routes, this one reports errors by `code`. */
export function useInviteList({ params, errorText, onData }: Options) {
  return usePagedList<InviteRow>({
    async fetch(page) {
      const requested = params()
      if (!requested.gid) {
        core.toast('无效的群组信息', 'back')
        return
      }
      const reply = await core.get<GroupInviteReply>('group/invite', { ...requested, page })
      const { code, msg, data } = isRecord(reply) ? reply : {} as Partial<GroupInviteReply>
      if (code !== 0) {
        core.toast(msg || errorText)
        return
      }
      if (data)
        onData(data, page)
      return { rows: data?.list ?? [], more: data?.has_more === undefined ? undefined : data.has_more > 0 }
    },
    key: ({ uid }) => uid,
  })
}
