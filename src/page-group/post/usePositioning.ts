/*
 * Locates the group by the device's position and looks up the region for it. The position is
 * stored first, so it remains even if the region lookup gives nothing.
 */
import { core } from '@/core'
import type { GroupSettings } from '@/core/groups/groups.dto'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import { useRootStore } from '@/store/root'

interface AddressReply extends ServerReply {
  data?: { address: string, ad_info: { nation: string, province: string, city: string, district: string } }
}

/** Fills in the position and region of a new group. */
export function usePositioning(postdata: GroupSettings) {
  const { isOnTop } = usePage()

  async function doAutoPosition() {
    const isAllowed = useRootStore().permissions.location === 'authorized'
      || await core.confirm('需要打开定位权限获取群组的位置，请授予应用获取定位权限', '获取位置权限')
    if (!isAllowed) {
      // Going back would close a different page if another one has been opened on top meanwhile.
      if (isOnTop())
        core.back()
      return
    }
    const place = await core.getpos()
    if (!place)
      return
    postdata.position = `${place.lat},${place.lng}`
    // A region that is already set is kept; only the position is renewed.
    if (postdata.province)
      return
    // The lookup is sent the "lat,lng" text that was just stored.
    const { type, data } = await core.get<AddressReply>('ranking/getAddress', { location: postdata.position }, { quiet: true })
    // The member may have chosen a region meanwhile.
    if (type !== 'success' || data?.ad_info.nation !== '中国' || postdata.province)
      return
    const { province, city, district } = data.ad_info
    Object.assign(postdata, { address: data.address, province, city, dist: district })
  }

  return { doAutoPosition }
}
