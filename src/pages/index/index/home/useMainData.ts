import { ref, shallowRef, watch } from 'vue'
import { core } from '@/core'
import { storage } from '@/platform/storage'
import { bringsData } from '@/utils/signIn/forcedStep'
import { useRetriedLoad } from '../useRetriedLoad'
import { emptyMainData } from './mainData'
import type { MainPageData, MainReply } from './home.dto'

/** The member's main data. `arrived` runs each time that it came from the server. */
export function useMainData(arrived: () => void) {
  const data = shallowRef(emptyMainData())
  /** It has come from the server, not only from the phone. */
  const inited = ref(false)
  const { loading, failed, load } = useRetriedLoad(async signal => take(await core.get<MainReply>('appmain', {}, { quiet: true, signal })))

  function take(reply: MainReply) {
    if (!bringsData(reply))
      return
    followMember(reply)
    data.value = { ...data.value, ...reply }
    keepTabs()
    inited.value = true
    arrived()
    followConfiguration(reply.releasedate)
  }

  /** The next start shows them before the server answers. */
  function keepTabs() {
    storage.set('footMainNavs', data.value.mainnavs)
  }

  // A new configuration clears what the phone has kept, the home page's own part as well.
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
  const { groupid = known.groupid, wechat_qrcode = known.wechat_qrcode } = userinfo ?? {}
  core.userinfo = { ...known, groupid, wechat_qrcode }
  // What the phone has kept was meant for a member of the old group.
  if (groupid !== known.groupid)
    core.cacheclear()
}

/** Loads a configuration that is newer than ours, and the one after an upgrade that the old one still offers. */
function followConfiguration(releasedate?: number) {
  const { client, releasedate: known } = core.system
  const isUpgraded = client.upgrade && client.version === core.version
  if (isUpgraded || (releasedate !== undefined && releasedate !== known))
    core.initsys()
}
