/**
 * The `object-fit` for a video, from its poster's size: "cover" if the ratio is within 20 % of the screen's, "fill" for
 * other portrait videos, else undefined.
 */
export function fitOf(width: number, height: number, screen: { width: number, height: number }): 'fill' | 'cover' | undefined {
  const difference = (width / height) / (screen.width / screen.height) * 100 - 100
  if (Math.abs(difference) <= 20)
    return 'cover'
  return height > width ? 'fill' : undefined
}
