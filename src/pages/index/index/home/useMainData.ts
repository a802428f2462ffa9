import { ref, shallowRef, watch } from 'vue'
import { core } from '@/core'
import { TAB_BAR_KEY } from '@/core/storageKeys'
import { storage } from '@/platform/storage'
import { passForcedStep } from '@/utils/signIn/forcedStep'
import { useRetriedLoad } from '../useRetriedLoad'
import type { MainPageData, MainReply } from './home.dto'
import { emptyMainData } from './mainData'

/** The member's main data. `arrived` is called each time it was received from the server. */
export function useMainData(arrived: () => void) {
  const data = shallowRef(emptyMainData())
  /** The data comes from the server, not only from the snapshot. */
  const inited = ref(false)
  const { loading, failed, load } = useRetriedLoad(async signal => take(await core.get<MainReply>('appmain', {}, { quiet: true, signal })))

  function take(reply: MainReply) {
    if (!passForcedStep(reply))
      return
    followMember(reply)
    data.value = { ...data.value, chatlistNotice: null, ...reply }
    keepTabs()
    inited.value = true
    arrived()
    followConfiguration(reply.releasedate)
  }

  /** The next start shows them before the server answers. */
  function keepTabs() {
    storage.set(TAB_BAR_KEY, data.value.mainnavs)
  }

  // A new configuration clears the cache, including the data of the home page, so store it again.
  watch(() => core.system, () => {
    if (!inited.value)
      return
    keepTabs()
    arrived()
  })

  return { data, inited, loading, failed, load }
}

function followMember({ userset, userinfo }: Partial<MainPageData>) {
  if (userset)
    core.userset = { ...core.userset, recommend: true, ...userset }
  const known = core.userinfo
  const { groupid = known.groupid, msn = known.msn, wechat_qrcode = known.wechat_qrcode } = userinfo ?? {}
  core.userinfo = { ...known, groupid, msn, wechat_qrcode }
  // Cached data depends on the membership group.
  if (groupid !== known.groupid)
    core.cacheclear()
}

/** Reloads the configuration if it has changed, or if it still offers the version that is installed. */
function followConfiguration(releasedate?: number) {
  const { client, releasedate: known } = core.system
  const isUpgraded = client.upgrade && client.version === core.version
  if (isUpgraded || (releasedate !== undefined && releasedate !== known))
    core.initsys()
}
