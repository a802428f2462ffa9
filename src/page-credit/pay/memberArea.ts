import { core } from '@/core'

/** The member's area as the server names it. Some installations distribute commissions by area. */
export async function memberArea(): Promise<unknown> {
  const position = await core.getpos()
  if (!position)
    return
  const { lng, lat } = position
  return (await core.get<{ data?: unknown } | null>('areacommission/reverseGeocode', { lng, lat }, { quiet: true }))?.data
}
