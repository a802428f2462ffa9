/*
 * Drives one editor shared by several text fields: `EditInfo` picks a field and copies its current
 * value, and `UpdateInfo` saves the trimmed text.
 */
import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { Account } from './useAccount'

export type TextField = 'nickname' | 'userid' | 'mobile' | 'email' | 'bio'

/** Edits one text field at a time. */
export function useEditor({ record, save }: Account) {
  const editing = ref(false)
  const field = shallowRef<{ key: TextField, title: string }>({ key: 'nickname', title: '昵称' })
  const text = ref('')

  function EditInfo(key: TextField, title: string) {
    field.value = { key, title }
    text.value = record.value.userinfo[key]
    editing.value = true
  }

  async function UpdateInfo() {
    const { key, title } = field.value
    const typed = text.value.trim()
    // `save` would drop an empty text without a message.
    if (!typed) {
      core.toast(`请输入${title}`)
      return
    }
    // After a failure the editor stays open with the typed text.
    if (await save({ [key]: typed }))
      editing.value = false
  }

  return { editing, field, text, EditInfo, UpdateInfo }
}
