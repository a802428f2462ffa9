import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/replies'
import { onLoad, onShow, usePage } from '@/platform/pages'
import { useRootStore } from '@/store/root'
import { useForcedStep } from '@/utils/useForcedStep'
import { completed, type AccountField, type AccountProfile, type AccountUser } from './record'

type AccountChanges = Partial<Record<AccountField, string | number>>

/** The member's own record. `askNickname` is called each time that the page shows to somebody who was sent here for a nickname. */
export function useAccount(askNickname: () => void) {
  const page = usePage()
  const store = useRootStore()
  const record = shallowRef(completed())
  const loaded = ref(false)
  const failed = ref(false)
  /** The page was opened for a nickname. */
  const autoEdit = ref(false)
  const isNamed = ref(false)
  let latest = 0

  const { isHeld, syncForceRegister } = useForcedStep({
    route: 'member/account',
    isDone: () => !autoEdit.value || isNamed.value,
    reason: '请先完善昵称',
  })

  async function load() {
    const asked = ++latest
    failed.value = false
    try {
      const reply = await core.get<AccountProfile>('member/account')
      if (asked !== latest)
        return
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      record.value = completed(reply)
      page.setTitle(record.value.title)
      loaded.value = true
    }
    catch (error) {
      failed.value = !loaded.value
      throw error
    }
  }

  onLoad(({ fd }) => autoEdit.value = fd === 'nick')
  onShow(open)

  async function open() {
    await load()
    if (!loaded.value || !autoEdit.value)
      return
    askNickname()
    await syncForceRegister()
  }

  /**
   * Saves field by field, since each part of a region lies in the one before it; what is empty stays as it was,
   * but for the district: the old one would lie in another city.
   * The page shows the same values then, unless it shows them as something else.
   */
  async function save(changes: AccountChanges, shown: Partial<AccountProfile> = { userinfo: { ...record.value.userinfo, ...changes } as AccountUser }): Promise<boolean> {
    const given = Object.entries(changes).filter(([key, value]) => value !== '' || key === 'residedist')
    if (!given.length)
      return false
    try {
      for (const [setkey, setvalue] of given) {
        const reply = await core.post<ServerReply>('member/account', { setkey, setvalue, savespset: 'true' }, { mask: true })
        const isSaved: boolean = core.isSuccess(reply)
        const isDone = isSaved && setkey === 'nickname' && isHeld.value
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
      // A part of the region that went before may have taken others along.
      void load()
    }
  }

  function rename(nickname: string) {
    isNamed.value = true
    core.userinfo = { ...core.userinfo, nickname }
    core.cacheclear()
    store.login(core.userinfo)
  }

  return { record, loaded, failed, open, isHeld, save }
}

export type Account = ReturnType<typeof useAccount>
