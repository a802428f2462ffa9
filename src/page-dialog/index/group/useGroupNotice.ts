import { watch } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { onShow } from '@/platform/pages'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { getTodayStr } from '@/utils/texts/dateText'
import { sameId } from '../conversation/rows'
import type { Conversation } from '../conversation/useConversation'
import { refreshGroup } from './refreshGroup'

/** The notice that popped up last. */
interface Shown {
  noticedate: number
  day: string
  /** on that day */
  count: number
}

/** Shows a group's notice when it is new, and again as often in a day as the server wants it. */
export function useGroupNotice({ chat }: Conversation) {
  function GroupNoticeInit() {
    const { group, noticePopupQuota: quota = 1 } = chat.data
    const { id, notice, noticedate } = group
    if (!id || quota <= 0 || !(htmlToPlainText(notice) || notice.includes('<img')))
      return
    const key = `groupnoticeview${id}`
    const shown = core.cachereadsync<Shown>(key)
    const day = getTodayStr()
    const isNew = shown?.noticedate !== noticedate
    const count = !isNew && shown?.day === day ? shown.count : 0
    if (!isNew && count >= quota)
      return
    core.cachesetsync(key, { noticedate, day, count: count + 1 } satisfies Shown)
    chat.showmodal = 'groupnotice'
    void GroupDescriptionImg()
  }

  async function GroupDescriptionImg() {
    const picture = await core.get('group/descriptionImg', { cid: chat.chatid }, { quiet: true }).catch(() => undefined)
    if (typeof picture === 'string')
      chat.data.group.description_img = picture
  }

  watch(() => chat.inited, GroupNoticeInit)
  onShow(() => chat.inited && GroupNoticeInit())
  useEvent('SRchangeNotice', async ({ groupId, noticeText }) => {
    if (!chat.data.group.id || !sameId(groupId, chat.data.group.id))
      return
    chat.data.group.notice = noticeText
    // The event doesn't say under which date the notice will come the next time.
    await refreshGroup(chat)
    GroupNoticeInit()
  })
}
