/*
 * Pages through the points log by calling `member` for every request, so the ids may be set after
 * the list is created. `onReply` sees each successful reply before its rows are returned; after an
 * error the list gets nothing.
 */
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import { newId } from '@/platform/newId'
import type { PointsLogEntry, PointsLogReply } from './points.dto'
import { successOf, type PointsAnswer } from './pointsReply'

/** The points log of a member in a group, newest first. */
export function usePointsLog(pageSize: number, member: () => { uid: number, cid: number }, onReply?: (reply: PointsLogReply) => void) {
  return usePagedList<PointsLogEntry>({
    async fetch(page) {
      const reply = successOf(await core.post<PointsAnswer<PointsLogReply>>('group/memberpointslog', { ...member(), page, pageSize }, { requestid: newId() }))
      if (!reply)
        return
      onReply?.(reply)
      // A total of 0 is passed on as unknown.
      return { rows: reply.list, total: reply.total || undefined }
    },
    key: ({ id }) => id,
  })
}
