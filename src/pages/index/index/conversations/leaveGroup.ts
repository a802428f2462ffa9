import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'

interface GroupDetail {
  group?: { uid: number }
  message?: string
}

/**
 * Leaves a group after a confirmation; the founder dissolves it instead. Returns whether the server has accepted it, and
 * undefined if the member has changed their mind. The question may come late, so it names the group.
 */
export async function leaveGroup(gid: number, name: string): Promise<boolean | undefined> {
  const detail = await core.get<GroupDetail | null>('group/detail', { gid })
  if (!detail?.group) {
    core.toast(detail?.message || '群组不存在', undefined, 'error')
    return false
  }
  const isFounder = detail.group.uid === core.userinfo.uid
  const isConfirmed = isFounder
    ? await core.confirm(`解散「${name}」后所有相关记录和资料都将被删除且无法恢复`, '解散群聊', { ask: true })
    : await core.confirm(`退出「${name}」后您将无法看到之前的聊天记录`, '退出群聊', { ask: true })
  if (!isConfirmed)
    return undefined

  const { type = 'error', message } = await core.post<ServerReply>('group/set', { exitsubmit: 'true', gid })
  const isOut = type === 'success'
  const outcome = isFounder ? '解散成功' : '已退出群聊'
  core.toast(String(message || (isOut ? outcome : '操作失败')), undefined, type)
  return isOut
}
