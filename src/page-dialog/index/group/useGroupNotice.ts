import { watch } from 'vue'
import { core } from '@/core'
import { shownNoticeKey } from '@/core/storageKeys'
import { useEvent } from '@/platform/events'
import { onShow } from '@/platform/pages'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { getTodayStr } from '@/utils/texts/dateText'
import { sameId } from '../conversation/rows'
import type { Conversation } from '../conversation/useConversation'
import { refreshGroup } from './refreshGroup'

/** The notice that was shown last. */
interface ShownNotice {
  noticedate: number
  day: string
  /** how often it was shown on that day */
  count: number
}

/** Shows a group's notice when it is new, and then up to `noticePopupQuota` times a day. */
export function useGroupNotice({ chat }: Conversation) {
  function GroupNoticeInit() {
    const { group, noticePopupQuota: quota = 1 } = chat.data
    const { id, notice, noticedate } = group
    if (!id || quota <= 0 || !(htmlToPlainText(notice) || notice.includes('<img')))
      return
    const key = shownNoticeKey(id)
    const shown = core.cachereadsync<ShownNotice>(key)
    const day = getTodayStr()
    const isNew = shown?.noticedate !== noticedate
    const count = !isNew && shown?.day === day ? shown.count : 0
    if (!isNew && count >= quota)
      return
    core.cachesetsync(key, { noticedate, day, count: count + 1 } satisfies ShownNotice)
    chat.showmodal = 'groupnotice'
    void GroupDescriptionImg()
  }

  async function GroupDescriptionImg() {
    const picture = await core.get<unknown>('group/descriptionImg', { cid: chat.chatid }, { quiet: true, allowText: true }).catch(() => undefined)
    if (typeof picture === 'string')
      chat.data.group.description_img = picture
  }

  watch(() => chat.inited, GroupNoticeInit)
  onShow(() => chat.inited && GroupNoticeInit())
  useEvent('SRchangeNotice', async ({ groupId, noticeText }) => {
    if (!chat.data.group.id || !sameId(groupId, chat.data.group.id))
      return
    chat.data.group.notice = noticeText
    // The event lacks the notice's date, by which the next load recognises what was shown.
    await refreshGroup(chat)
    core.cacheremove(shownNoticeKey(chat.data.group.id))
    GroupNoticeInit()
  })
}
