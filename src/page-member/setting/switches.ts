/*
 * Lists the switches of the settings with their texts, in separate groups. A row's key names a
 * field of the user settings, which is also what `turn` in useSettings takes and posts as
 * `setkey`.
 */
import type { UserSettings } from '@/core/session.dto'

export interface SwitchRow {
  /**
   * Typed by UserSettings, so a misspelt key fails type checking.
   */
  key: keyof UserSettings
  text: string
  caption?: string
}

export const reminders: SwitchRow[] = [
  { key: 'remind_voice', text: '新消息声音提醒' },
  { key: 'remind_vibrate', text: '新消息震动' },
]

export const enterKey: SwitchRow = { key: 'post_center', text: '回车键发送' }

export const privacy: SwitchRow[] = [
  { key: 'talk_private', text: '接收私聊消息', caption: '关闭后陌生人无法主动给你发起私聊' },
  { key: 'validation_apply', text: '被添加需要验证', caption: '开启后他人添加你为好友需先发送验证申请' },
  { key: 'auto_join_group', text: '自动进群', caption: '关闭后好友拉群需名片邀请并经你同意' },
  { key: 'allow_search', text: '允许搜索到我', caption: '关闭后他人将无法通过手机号/账号搜索到你' },
  { key: 'album_open', text: '开放朋友圈', caption: '关闭后好友将无法查看你的朋友圈动态' },
  { key: 'recommend', text: '个性化推荐', caption: '关闭后将不再依据你的资料推荐内容与好友' },
]
