/*
 * Loads the member's crowd category and switches into a form, shows it in a sheet and saves it.
 * There are two ways in: `checkForceCrowdSetting` opens a sheet that can't be dismissed when no
 * category is set, and `openCrowdSettingPopup` opens a closable one. Both go through `open`, which
 * fills the form before it shows the sheet. `isPending` is true from the start, so a caller that
 * doesn't run the forced check keeps other popups blocked.
 */
import { computed, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import type { UserSettings } from '@/core/session.dto'
import { toInteger } from '@/shared/values'
import { flag } from './people'

interface CrowdCategory { id: number, name: string }

interface CrowdAccount {
  crowd_categories?: CrowdCategory[]
  /** 0 for none */
  crowd_category_id?: number | string
}

/**
 * These are keys of `form` and of the server's settings alike; they are saved in this order, as 1
 * or 0.
 */
const switches = ['talk_private', 'validation_apply', 'show_in_crowd'] as const

/** The member's settings for the premium network. A member without a crowd category has to choose one first. */
export function useCrowdSettings(saved: () => void) {
  const showCrowdSettingPopup = ref(false)
  /** The sheet can't be closed before the settings have been saved. */
  const forceSettingMode = ref(false)
  const categories = ref<CrowdCategory[]>([])
  const form = ref({ crowd_category_id: 0, talk_private: true, validation_apply: false, show_in_crowd: true })
  const { busy: crowdSettingSaving, runExclusive } = useBusy()
  const opening = useBusy()
  /** It isn't known yet whether the member has a crowd category. */
  const isUnchecked = ref(true)
  /** The settings are open or may open at any moment, so no other popup should appear. */
  const isPending = computed(() => isUnchecked.value || opening.busy.value || showCrowdSettingPopup.value)

  const fetchAccount = () => core.get<CrowdAccount>('member/account', {}, { quiet: true }).catch(() => undefined)

  async function checkForceCrowdSetting() {
    const account = await fetchAccount()
    try {
      // Nothing is forced when the account request failed or when there are no categories, as the
      // member couldn't choose one.
      if (account && !toInteger(account.crowd_category_id) && categoriesIn(account).length)
        await open(account, true)
    }
    finally {
      // Cleared after `open` has shown the sheet, so `isPending` has no gap in between. `finally`
      // clears it on failure too, or the ad popup would stay blocked.
      isUnchecked.value = false
    }
  }

  const openCrowdSettingPopup = () => opening.runExclusive(async () => {
    const account = await core.ask<CrowdAccount>('member/account', {}, { stay: true })
    if (account)
      await open(account, false)
  })

  async function open(account: CrowdAccount, isForced: boolean) {
    const reply = await core.ask<{ userset?: Partial<UserSettings> }>('member/setting', {}, { stay: true })
    if (!reply)
      return
    // A missing `show_in_crowd` counts as on, the other two as off: `{ talk_private: 1 }` gives
    // true, false, true.
    const { talk_private, validation_apply, show_in_crowd = 1 } = reply.userset ?? {}
    categories.value = categoriesIn(account)
    form.value = {
      crowd_category_id: toInteger(account.crowd_category_id),
      talk_private: flag(talk_private),
      validation_apply: flag(validation_apply),
      show_in_crowd: flag(show_in_crowd),
    }
    forceSettingMode.value = isForced
    showCrowdSettingPopup.value = true
  }

  function close() {
    if (!forceSettingMode.value && !crowdSettingSaving.value)
      showCrowdSettingPopup.value = false
  }

  const saveCrowdSetting = () => runExclusive(async () => {
    const { crowd_category_id, ...chosen } = form.value
    if (!crowd_category_id) {
      core.toast('请选择归属人群')
      return
    }
    // Sent one by one, the category first. The first refusal ends the loop with the sheet still
    // open; earlier steps aren't undone, and a new attempt sends all four again.
    const steps = [
      ['member/account', 'crowd_category_id', crowd_category_id],
      ...switches.map(key => ['member/setting', key, Number(chosen[key])] as const),
    ] as const
    let reply: ServerReply | undefined
    for (const [route, setkey, setvalue] of steps) {
      reply = await core.post<ServerReply>(route, { setkey, setvalue, savespset: 'true' })
      if (reply?.type !== 'success') {
        core.toast(String(reply?.message || '保存失败，请稍后重试'), reply?.redirect, reply?.type)
        return
      }
      if (route === 'member/setting')
        core.userset = { ...core.userset, [setkey]: setvalue }
    }
    showCrowdSettingPopup.value = false
    forceSettingMode.value = false
    saved()
    core.toast(String(reply?.message || '保存成功'), reply?.redirect, reply?.type)
  })

  return { isPending, showCrowdSettingPopup, forceSettingMode, crowdSettingSaving, categories, form, checkForceCrowdSetting, openCrowdSettingPopup, close, saveCrowdSetting }
}

function categoriesIn({ crowd_categories }: CrowdAccount): CrowdCategory[] {
  return (Array.isArray(crowd_categories) ? crowd_categories : []).map(({ id, name }) => ({ id: toInteger(id), name: name ?? '' })).filter(({ id, name }) => id > 0 && name)
}
