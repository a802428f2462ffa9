import type { ChatMessage } from '@/shared/chat'

/** Height by width of the pictures seen so far: their rows have the right height before they load again. */
const shapes = new Map<string, number>()

export function shapeOf(address: string): number | undefined {
  return shapes.get(address)
}

/** Of a message's picture: as the server tells it, or as it was when it was seen last. */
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
