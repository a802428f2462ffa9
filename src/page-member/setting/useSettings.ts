import { ref, shallowReactive } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/replies'
import type { UserSettings } from '@/core/state'
import { onShow, usePage } from '@/platform/pages'
import { emptyRecord, type SettingsReply } from './record'

export function useSettings() {
  const page = usePage()
  const record = ref(emptyRecord())
  const loaded = ref(false)
  const failed = ref(false)
  /** switches whose change is on its way */
  const saving = shallowReactive(new Set<keyof UserSettings>())
  let changes = 0
  let latest = 0

  async function load() {
    failed.value = false
    const asked = ++latest
    const changesBefore = changes
    try {
      const reply = await core.get<SettingsReply>('member/setting')
      if (asked !== latest)
        return
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      const { userset, ...account } = reply
      record.value = { ...emptyRecord(), ...account }
      // What was switched meanwhile is newer.
      if (userset && changes === changesBefore)
        core.userset = userset
      page.setTitle(record.value.title)
      loaded.value = true
    }
    catch (error) {
      failed.value = !loaded.value
      throw error
    }
  }

  // What is bound may have changed on a page above.
  onShow(load)

  /** The switch follows once the server has agreed. */
  async function turn(key: keyof UserSettings, on: boolean) {
    if (saving.has(key))
      return
    saving.add(key)
    changes++
    try {
      const value = on ? 1 : 0
      const reply = await core.post<ServerReply>('member/setting', { setkey: key, setvalue: value, savespset: 'true' })
      const isSaved: boolean = core.isSuccess(reply)
      if (isSaved)
        core.userset = { ...core.userset, [key]: value }
      core.toast(String(reply.message ?? ''), isSaved ? undefined : reply.redirect, reply.type)
    }
    finally {
      saving.delete(key)
    }
  }

  return { record, loaded, failed, saving, load, turn }
}
