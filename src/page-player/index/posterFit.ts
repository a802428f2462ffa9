/** How a video fills the screen, by the shape of its poster. A portrait one close to the screen's shape may lose its edges. */
export function fitOf(width: number, height: number, screen: { width: number, height: number }): 'fill' | 'cover' | undefined {
  const difference = (width / height) / (screen.width / screen.height) * 100 - 100
  if (Math.abs(difference) <= 20)
    return 'cover'
  return height > width ? 'fill' : undefined
}
