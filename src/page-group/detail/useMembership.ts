import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { clearConversation } from '@/core/conversationCache'
import type { ServerReply } from '@/core/reply.dto'
import { shownNoticeKey } from '@/core/storageKeys'
import { emit } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { conversationKey } from '@/shared/chat'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { GroupDetail } from './useGroupDetail'

/** A member's own actions: open, mute and clear the chat, and leave the group. */
export function useMembership({ gid, frompage, isFounder, initData, changeMembership }: GroupDetail) {
  const { busy, runExclusive } = useBusy()
  const { isOnTop } = usePage()
  const key = () => conversationKey({ type: 'group', cid: gid.value })

  const change = (fields: object) => runExclusive(async () => {
    const reply = await changeOrReload(core.post<ServerReply>('group/set', { gid: gid.value, ...fields }), initData)
    if (core.isSuccess(reply))
      return reply
    core.report(reply)
  })

  async function setMuted(on: boolean) {
    const muted = Number(on)
    const reply = await change({ setMuted: 'true', muted })
    if (!reply)
      return
    changeMembership({ muted })
    emit('setMuted', { chatId: key(), muted })
    core.toast(String(reply.message ?? ''), undefined, 'success')
  }

  async function doExitGroup() {
    const isConfirmed = isFounder.value
      ? await core.confirm('解散后所有相关记录和资料都将被删除且无法恢复', '解散群组')
      : await core.confirm('退出后您将无法看到之前的聊天记录', '退出群聊')
    const reply = isConfirmed && await change({ exitsubmit: 'true' })
    if (!reply)
      return
    core.toast(String(reply.message ?? ''), undefined, 'success')
    if (isFounder.value)
      emit('SRrmdialog', { type: 'rmdialog', ctypeid: key() })
    // Also close the group's chat below this page, unless the member has opened another page meanwhile.
    if (isOnTop())
      await core.back(frompage.value === 'dialog' ? 2 : 1)
  }

  /** Clears the chat history on this phone only. */
  async function ClearMsg() {
    if (!await core.confirm('确定要清空该会话的聊天记录吗？', '清空聊天记录'))
      return
    await clearConversation('group', gid.value)
    core.toast('已清空', undefined, 'success')
  }

  function doChatNow(action?: 'viewNotice') {
    // The chat shows a notice only once; removing this mark makes it appear again.
    if (action === 'viewNotice')
      core.cacheremove(shownNoticeKey(gid.value))
    if (frompage.value === 'dialog')
      void core.back()
    else
      core.navito('dialog/index', { cid: gid.value, type: 'group' })
  }

  return { busy, setMuted, doExitGroup, ClearMsg, doChatNow }
}
