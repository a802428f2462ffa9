import { shallowReactive } from 'vue'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { UserSettings } from '@/core/session.dto'
import { onShow } from '@/platform/pages'
import { emptyRecord } from './emptyRecord'
import type { AccountRecord, SettingsReply } from './setting.dto'

export function useSettings() {
  const { data: record, loaded, failed, load } = usePageData(async (): Promise<AccountRecord | ServerReply> => {
    const changesBefore = changes
    const reply = await core.get<SettingsReply>('member/setting')
    if (core.isServerReply(reply))
      return reply
    const { userset, ...account } = reply
    // A switch changed during the request is newer than the reply.
    if (userset && changes === changesBefore)
      core.userset = userset
    return { ...emptyRecord(), ...account }
  }, emptyRecord())
  /** switches that are being saved */
  const saving = shallowReactive(new Set<keyof UserSettings>())
  let changes = 0

  // Bound accounts may have changed on another page.
  onShow(load)

  /** Saves a switch, which moves only after the server has accepted it. */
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
