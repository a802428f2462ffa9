import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isLate } from '@/core/requestOrigin'
import { dataOf } from '@/utils/requests/replyPayload'
import type { CourseRefusal, CourseReply } from './courses.dto'
import { normalizeItems, type ReadItem } from './items'

export interface ReadCourse {
  course: Partial<CourseReply['course']>
  items: ReadItem[]
  canEdit: boolean
  /** Set when the member may not open the course: uid of the lecturer to contact, 0 for none. */
  lecturer?: number
  title?: string
}

/** A refusal to report when the group's courses aren't available; undefined when they are. */
export async function courseAccessError(gid: number): Promise<ServerReply | undefined> {
  const { open, reply } = await core.checkGroupMaterialOpen(gid)
  if (open)
    return
  // A visitor who isn't signed in gets a request to sign in, without a status.
  if (reply.status === undefined && core.isServerReply(reply))
    return reply
  const message = reply.status === 2 ? '群素材库/群积分/群课程已到期' : '请先开通群素材库/群积分/群课程服务'
  return { message, type: 'error', redirect: 'back' }
}

export async function fetchCourse(query: { id: number, gid?: number }): Promise<ReadCourse | ServerReply> {
  const reply = dataOf(await core.get<CourseReply | CourseRefusal | ServerReply>('group/course_detail', query))
  if ('errcode' in reply && reply.errcode === 'course_share_member_only')
    return { course: {}, items: [], canEdit: false, lecturer: reply.lecturer_uid ?? 0 }
  if (core.isServerReply(reply))
    return reply
  const { course, items, canEdit } = reply as CourseReply
  return { course: course ?? {}, items: normalizeItems(items), canEdit }
}

/** Tells a member without access to contact the lecturer; opens the lecturer's profile, or goes back. */
export async function askLecturer(lecturer: number) {
  if (isLate())
    return
  const isConfirmed = await core.confirm('本课程为VIP专享\n建议联系主讲老师获取访问权限', '提示', {
    confirmText: lecturer ? '联系主讲老师' : '知道了',
    cancelText: '返回',
    showCancel: lecturer > 0,
  })
  if (isConfirmed && lecturer)
    core.navito('member/index', { uid: lecturer })
  else
    core.back()
}
