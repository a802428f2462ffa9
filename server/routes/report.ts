import type { ReportForm } from '../../src/pages/report/index/report.dto'
import type { Call, Routes } from '../routing'
import { now } from '../base/dates'
import { complaints } from '../data/complaints'
import { messages, participants } from '../data/conversations'
import { findGroup } from '../data/groups'
import { findMember } from '../data/members'
import { momentOf } from '../moments/moments'
import { Refusal, signedIn, success, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'

const reasons = ['色情低俗', '欺诈骗钱', '垃圾广告', '辱骂骚扰', '违法违规', '侵犯权益']
const OTHER = '其它'

interface Kind {
  name: string
  /** as far as the member may know of it */
  exists: (call: Call, id: number) => boolean
}

const kinds: Record<string, Kind> = {
  user: { name: '用户', exists: ({ data }, uid) => Boolean(findMember(data, uid)) },
  group: { name: '群组', exists: ({ data }, gid) => Boolean(findGroup(data, gid)) },
  moment: { name: '动态', exists: (call, id) => Boolean(momentOf(call, id)) },
  message: {
    name: '消息',
    exists({ data, member }, id) {
      const key = data.find(messages, { id })?.key
      return Boolean(key && member && data.find(participants, { key, uid: member.uid }))
    },
  },
}

function targetOf(call: Call) {
  const type = text(call.params.type)
  const kind = Object.hasOwn(kinds, type) ? kinds[type] : undefined
  const id = whole(call.params.id)
  if (!kind?.exists(call, id))
    throw new Refusal('举报的内容不存在', { redirect: 'back' })
  return { type, id, name: kind.name }
}

export const routes: Routes = {
  report(call): ReportForm {
    signedIn(call)
    const { name } = targetOf(call)
    return { title: `投诉${name}`, typeName: name, reasons }
  },

  'report/post'(call) {
    const { uid } = signedIn(call)
    const { type, id } = targetOf(call)
    const reason = text(call.params.reason)
    const description = text(call.params.description)
    const pics = Array.isArray(call.params.pics) ? call.params.pics : []
    if (reason !== OTHER && !reasons.includes(reason))
      throw new Refusal('请选择投诉原因！')
    if (description.length < 5 || description.length > 300)
      throw new Refusal('投诉说明需要 5-300 个字')
    if (!pics.length || pics.length > 9)
      throw new Refusal('请上传 1-9 张证据图片')
    call.data.add(complaints, { uid, type, target: id, reason, description, pics: pics.map(path => ownPicture(call, path)), addtime: now() })
    return success('投诉已提交，我们会尽快处理')
  },
}
