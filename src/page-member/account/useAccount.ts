import { ref } from 'vue'
import { useForcedStep } from '@/composables/useForcedStep'
import { usePageData } from '@/composables/usePageData'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { useRootStore } from '@/store/root'
import type { AccountField, AccountProfile, AccountUser } from './account.dto'
import { withAccountDefaults } from './profile'

type AccountChanges = Partial<Record<AccountField, string | number>>

/**
 * Loads and saves the member's account data. `askNickname` is called each time the page shows to a member who still
 * needs a nickname.
 */
export function useAccount(askNickname: () => void) {
  const store = useRootStore()
  const { data: record, loaded, failed, load } = usePageData(async () => {
    const reply = await core.get<Partial<AccountProfile> | ServerReply>('member/account')
    return core.isServerReply(reply) ? reply : withAccountDefaults(reply)
  }, withAccountDefaults())
  /** The page was opened to set a nickname. */
  const autoEdit = ref(false)
  const isNamed = ref(false)

  const { isLocked, syncForceRegister } = useForcedStep({
    route: 'member/account',
    isDone: () => !autoEdit.value || isNamed.value,
    reason: '请先完善昵称',
  })

  onLoad(({ fd }) => autoEdit.value = fd === 'nick')
  onShow(open)

  async function open() {
    if (!await load() || !autoEdit.value)
      return
    askNickname()
    await syncForceRegister()
  }

  /**
   * Saves the fields one after another, since each part of a region depends on the one before it.
   * Empty values aren't sent, except for the district, as the old one may not belong to the new city.
   * `shown` is what the page displays after saving, by default the saved values.
   */
  async function save(changes: AccountChanges, shown: Partial<AccountProfile> = { userinfo: { ...record.value.userinfo, ...changes } as AccountUser }): Promise<boolean> {
    const given = Object.entries(changes).filter(([key, value]) => value !== '' || key === 'residedist')
    if (!given.length)
      return false
    try {
      for (const [setkey, setvalue] of given) {
        const reply = await core.post<ServerReply>('member/account', { setkey, setvalue, savespset: 'true' }, { mask: true })
        const isSaved: boolean = core.isSuccess(reply)
        // Some servers refuse every empty text. The rest of the region is saved all the same.
        if (!isSaved && setvalue === '')
          continue
        const isDone = isSaved && setkey === 'nickname' && isLocked.value
        core.toast(String(reply.message ?? ''), isDone ? 'home' : reply.redirect, reply.type)
        if (!isSaved)
          return false
      }
      record.value = { ...record.value, ...shown }
      if (changes.nickname)
        rename(String(changes.nickname))
      return true
    }
    finally {
      // Reload, since the server may have changed other parts of the region.
      void load()
    }
  }

  function rename(nickname: string) {
    isNamed.value = true
    core.userinfo = { ...core.userinfo, nickname }
    core.cacheclear()
    store.login(core.userinfo)
  }

  return { record, loaded, failed, open, isLocked, save }
}

export type Account = ReturnType<typeof useAccount>
