import { core } from '@/core'
import { holdMask } from '@/core/loading'

/** What a request to join says of the member's place: nothing unless the group is for a region. Undefined when the place is needed and isn't known. */
export async function joinPlace(localjoin_mode: number): Promise<{ poslat?: number, poslng?: number } | undefined> {
  if (localjoin_mode <= 0)
    return {}
  const release = holdMask('获取位置...')
  const place = await core.getpos().finally(release) ?? await askAgain()
  return place && { poslat: place.lat, poslng: place.lng }
}

async function askAgain() {
  if (!await core.confirm('群主开启了同城加群限制，需获取位置后才可申请', '需要位置授权'))
    return
  const place = await core.getpos()
  if (!place)
    core.toast('未获取到位置信息')
  return place
}
