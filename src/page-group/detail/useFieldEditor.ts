/*
 * Holds the state of a single editor that is shared by four texts of a group. openEdit fills it
 * from the loaded details, and doEdit posts the text and, after a success, writes it into those
 * details through changeGroup or changeMembership. Changes that the chat also shows are announced
 * as events.
 */
import { ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { sameAsNow } from '@/utils/sameAsNow'
import type { GroupDetail } from './useGroupDetail'

/**
 * The keys serve as the setid sent to the server and as the property names in the loaded data, so
 * they can't be renamed freely. An empty required text means the field may be saved blank.
 */
export const fields = {
  nickname: { title: '修改群昵称', placeholder: '输入新的群昵称', required: '昵称不能为空', multiline: false },
  name: { title: '修改群聊名称', placeholder: '输入新的群聊名称', required: '群聊名称不能为空', multiline: false },
  description: { title: '修改群简介', placeholder: '请简要说明这个群组', required: '', multiline: true },
  notice: { title: '修改群公告', placeholder: '请输入群公告内容,变更后将推送给所有用户', required: '', multiline: true },
}

export type Field = keyof typeof fields

/** Edits one text at a time. The founder edits the group's texts, a member their own nickname in the group. */
export function useFieldEditor({ gid, data, isFounder, changeGroup, changeMembership }: GroupDetail) {
  const editing = ref(false)
  const field = ref<Field>('nickname')
  const text = ref('')
  const { busy: saving, runExclusive } = useBusy()

  function openEdit(key: Field) {
    // Nothing opens before the details are loaded, and everything but the nickname is reserved for
    // the founder.
    if (!data.value || (key !== 'nickname' && !isFounder.value))
      return
    field.value = key
    text.value = (key === 'nickname' ? data.value.groupmember.nickname : data.value.group[key]) || ''
    editing.value = true
  }

  const doEdit = () => runExclusive(async () => {
    // Taken before the request, because both refs may belong to another text by the time the
    // answer comes.
    const [setid, setvalue] = [field.value, text.value]
    const isUntouched = sameAsNow(() => [field.value, text.value])
    // Trimming is only for this check: a name of spaces is refused, but " a " is sent with its
    // spaces.
    if (fields[setid].required && !setvalue.trim()) {
      core.toast(fields[setid].required)
      return
    }
    const { message, redirect, type } = await core.post<ServerReply>('group/detail', { setid, setvalue, saveset: 'true', gid: gid.value })
    // A refused save leaves the editor open with the text, so the member can correct it and try
    // again.
    if (type !== 'success') {
      core.toast(String(message ?? ''), redirect, type)
      return
    }
    if (setid === 'nickname')
      changeMembership({ nickname: setvalue })
    else
      changeGroup({ [setid]: setvalue })
    if (setid === 'notice')
      emit('SRchangeNotice', { groupId: gid.value, noticeText: setvalue })
    // The open chat shows the new name, too.
    else if (setid === 'name')
      emit('SRredialog', { type: 'redialog' })
    if (isUntouched())
      editing.value = false
    core.toast(String(message || '保存成功'), undefined, 'success')
  })

  return { editing, field, text, saving, openEdit, doEdit }
}
