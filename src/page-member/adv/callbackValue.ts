const amounts = ['callback_value', 'rewardAmount', 'reward_amount', 'amount', 'value']

/** The value of a video according to the advert service, else 1. */
export const extractAdCallbackValue = (detail: Record<string, unknown>): number =>
  amounts.map(name => Number(detail[name])).find(amount => amount > 0) ?? 1

/**
 * The points to report for a video: a random value in the site's range, around a centre that rises with the video's
 * value.
 */
export function buildSettlementCallbackValue(detail: Record<string, unknown>, least?: unknown, most?: unknown): number {
  const base = extractAdCallbackValue(detail)
  const [min, max] = [Number(least ?? Number.NaN), Number(most ?? Number.NaN)]
  if (!Number.isFinite(min) || !Number.isFinite(max) || max <= min)
    return base
  const position = Math.min(1, Math.log(base + 1) / Math.log(101))
  const centre = min + (max - min) * position
  const spread = Math.max(1, Math.floor((max - min) * 0.2))
  const low = Math.max(min, Math.floor(centre - spread))
  const high = Math.min(max, Math.ceil(centre + spread))
  return low + Math.floor(Math.random() * (high - low + 1))
}
