/** A count beside the video: 1500 is "1.5k". */
export function totalText(count = 0): string {
  if (count > 100_000)
    return '10万+'
  return count > 1000 ? `${(count / 1000).toFixed(1)}k` : String(count)
}
