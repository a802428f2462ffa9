import { core } from '@/core'

/** Where the member is, as the server names it; some installations share out earnings by area. */
export async function memberArea(): Promise<unknown> {
  const position = await core.getpos()
  if (!position)
    return
  const { lng, lat } = position
  return (await core.get<{ data?: unknown } | null>('areacommission/reverseGeocode', { lng, lat }, { quiet: true }))?.data
}
