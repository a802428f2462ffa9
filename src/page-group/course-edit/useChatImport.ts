/*
 * Lets the member pick messages of the group chat and has the server add them to the course open
 * in the editor. The picker fetches previews in pages of up to 50, and submit sends the ids of the
 * chosen messages. The form belongs to the editor: unsaved changes go through its store before the
 * import, and its sync reloads the entries afterwards.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { useMessagePicker } from '@/composables/useMessagePicker'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { ChatEntry, ChatPreviewReply, CourseBody, ImportedReply } from '../courses/courses.dto'
import { kindOf, readBody } from '../courses/items'
import type { useCourseEditor } from './useCourseEditor'

type ChatMessageEntry = ChatEntry & { body: CourseBody }

/** Imports messages of the group chat as entries of the course. */
export function useChatImport({ gid, id, form, store, sync }: ReturnType<typeof useCourseEditor>) {
  const isOpen = ref(false)
  const { busy, runExclusive } = useBusy()
  // An import without an answer may still have reached the server, so sync is needed then too:
  // saving the old form would delete the new entries.
  const post = idempotentPost(sync)

  const { list, picked, restart, toggle, pickAll, chosen } = useMessagePicker<ChatMessageEntry>(async (before_id) => {
    const reply = await core.get<ChatPreviewReply | ServerReply>('group/course_chat_preview', { gid: gid.value, limit: 50, before_id })
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    const { messages, has_more } = reply as unknown as ChatPreviewReply
    const rows = messages.map((message) => {
      // The kind is settled first, because readBody reads the body according to it.
      const type = kindOf(message.type)
      const snapshot_nickname = message.snapshot_nickname || message.nickname || ''
      const snapshot_avatar = message.snapshot_avatar || message.avatar || ''
      return { ...message, type, body: readBody(type, message.body), snapshot_nickname, snapshot_avatar }
    })
    return { rows, more: has_more }
  })

  function open() {
    // The import names the course by its id, which is 0 until the first save.
    if (!id.value) {
      core.toast('请先保存课程草稿，再导入聊天记录')
      return
    }
    isOpen.value = true
    void restart()
  }

  const submit = () => runExclusive(async () => {
    const mids = chosen()
    if (!mids.length) {
      core.toast('请选择消息')
      return
    }
    // The course is reloaded after the import, so unsaved changes have to be saved first.
    if (form.isChanged() && !await store())
      return
    const reply = await post<ImportedReply | ServerReply>('group/course_import', { course_id: id.value, gid: gid.value, mids: mids.join(',') }, { mask: true })
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    // An imported count of 0 is shown as 0; only a missing one falls back to the number of picked
    // messages.
    isOpen.value = false
    core.toast(`已导入 ${(reply as unknown as ImportedReply).imported ?? mids.length} 条`)
    // Awaited so that busy lasts until the reload has ended.
    await sync()
  })

  return { isOpen, list, picked, count: computed(() => picked.size), busy, open, toggle, pickAll, submit }
}
