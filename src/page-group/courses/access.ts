import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { normalizeItems, type ReadItem } from './items'
import type { CourseRefusal, CourseReply } from './courses.dto'

export interface ReadCourse {
  course: Partial<CourseReply['course']>
  items: ReadItem[]
  canEdit: boolean
  /** The course is closed to this member; whom to ask, 0 for nobody. */
  lecturer?: number
  title?: string
}

/** What the member is told where a group has no courses; nothing where it has them. */
export async function closedTools(gid: number): Promise<ServerReply | undefined> {
  const { open, reply } = await core.checkGroupMaterialOpen(gid)
  if (open)
    return
  // Who is signed out gets no state, but is asked to sign in.
  if (reply.status === undefined && core.isServerReply(reply))
    return reply
  const message = reply.status === 2 ? '群素材库/群积分/群课程已到期' : '请先开通群素材库/群积分/群课程服务'
  return { message, type: 'error', redirect: 'back' }
}

export async function fetchCourse(query: { id: number, gid?: number }): Promise<ReadCourse | ServerReply> {
  const reply = await core.get<CourseReply | CourseRefusal | ServerReply>('group/course_detail', query)
  if ('errcode' in reply && reply.errcode === 'course_share_member_only')
    return { course: {}, items: [], canEdit: false, lecturer: reply.lecturer_uid ?? 0 }
  if (core.isServerReply(reply))
    return reply
  const { course, items, canEdit } = reply as CourseReply
  return { course: course ?? {}, items: normalizeItems(items), canEdit }
}

/** Leads whom a course is closed to to who teaches it, or back. */
export async function askLecturer(lecturer: number) {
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
