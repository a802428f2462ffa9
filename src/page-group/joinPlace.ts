import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'

/** The position fields of a request to join: empty unless the group is limited to a region. Undefined when the position is needed but unknown. */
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
