/*
 * Checks a complaint and stores it. `reportedSubject` picks an existence check from a table by the
 * requested type, and `report` runs it first, so a missing subject is refused before the reason,
 * description and pictures are examined. The row is added once those checks have passed.
 */
import { now } from '../base/dates'
import { complaints } from '../data/complaints'
import { messages, participants } from '../data/conversations'
import { findGroup } from '../data/groups'
import { findMember } from '../data/members'
import { momentOf } from '../moments/moments'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'

export const reportReasons = ['色情低俗', '欺诈骗钱', '垃圾广告', '辱骂骚扰', '违法违规', '侵犯权益']
/** The app adds this choice itself. */
const OTHER_REASON = '其它'

interface Subject {
  name: string
  /** whether it exists and the member can see it */
  exists: (call: Call, id: number) => boolean
}

const subjects: Record<string, Subject> = {
  user: { name: '用户', exists: ({ data }, uid) => Boolean(findMember(data, uid)) },
  group: { name: '群组', exists: ({ data }, gid) => Boolean(findGroup(data, gid)) },
  moment: { name: '动态', exists: (call, id) => Boolean(momentOf(call, id)) },
  message: {
    name: '消息',
    // The caller must have a participants row for the message's key. An unknown id gives no key
    // and a guest gives no member, so both count as missing.
    exists({ data, member }, id) {
      const key = data.find(messages, { id })?.key
      return Boolean(key && member && data.find(participants, { key, uid: member.uid }))
    },
  },
}

/** What the member reports: a member, a group, a moment or a message. */
export function reportedSubject(call: Call) {
  const type = text(call.params.type)
  // Without `Object.hasOwn`, an inherited name such as `constructor` would be found as a subject.
  const subject = Object.hasOwn(subjects, type) ? subjects[type] : undefined
  const id = whole(call.params.id)
  // For a moment, `momentOf` throws its own refusal before this one can, so this message and its
  // redirect serve the other types.
  if (!subject?.exists(call, id))
    throw new Refusal('举报的内容不存在', { redirect: 'back' })
  return { type, id, name: subject.name }
}

export function report(call: Call, uid: number) {
  const { type, id } = reportedSubject(call)
  const reason = text(call.params.reason)
  const description = text(call.params.description)
  const pics = Array.isArray(call.params.pics) ? call.params.pics : []
  if (reason !== OTHER_REASON && !reportReasons.includes(reason))
    throw new Refusal('请选择投诉原因！')
  if (description.length < 5 || description.length > 300)
    throw new Refusal('投诉说明需要 5-300 个字')
  if (!pics.length || pics.length > 9)
    throw new Refusal('请上传 1-9 张证据图片')
  call.data.add(complaints, { uid, type, target: id, reason, description, pics: pics.map(path => ownPicture(call, path)), addtime: now() })
}
