import { core } from '@/core'
import { usePagedList } from '@/composables/usePagedList'
import { granted, type PointsAnswer } from './pointsReply'
import type { PointsLogEntry, PointsLogReply } from './points.dto'

/** What a member has earned and lost in a group, the newest first. */
export function usePointsLog(pageSize: number, whose: () => { uid: number, cid: number }, told?: (reply: PointsLogReply) => void) {
  return usePagedList<PointsLogEntry & { key: string | number }>({
    async fetch(page) {
      const reply = granted(await core.post<PointsAnswer<PointsLogReply>>('group/memberpointslog', { ...whose(), page, pageSize }))
      if (!reply)
        return
      told?.(reply)
      // Not every server gives its lines an id; then they are known by their place.
      return { rows: reply.list.map((line, index) => ({ ...line, key: line.id ?? `${page}.${index}` })), total: reply.total || undefined }
    },
    key: ({ key }) => key,
  })
}
