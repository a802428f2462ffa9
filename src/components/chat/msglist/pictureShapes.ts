import type { ChatMessage } from '@/shared/chat'

/**
 * Aspect ratios (height / width) of loaded pictures, by address. They give rows their final height before the picture
 * loads again.
 */
const shapes = new Map<string, number>()

export function shapeOf(address: string): number | undefined {
  return shapes.get(address)
}

/** The aspect ratio of a message's picture, from the server or from an earlier load. */
export function shapeIn({ special: { width, height } }: ChatMessage, address: string): number | undefined {
  return width && height ? height / width : shapeOf(address)
}

export function keepShape(address: string, event: Event): number | undefined {
  const picture = event.target as HTMLImageElement
  if (!picture.naturalWidth)
    return undefined
  const shape = picture.naturalHeight / picture.naturalWidth
  shapes.set(address, shape)
  return shape
}
