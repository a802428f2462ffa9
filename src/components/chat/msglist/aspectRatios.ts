import type { ChatMessage } from '@/shared/chat'

/**
 * Aspect ratios (height / width) of loaded pictures, by address. They give rows their final height before the picture
 * loads again.
 */
const ratios = new Map<string, number>()

export function aspectRatioOf(address: string): number | undefined {
  return ratios.get(address)
}

/** The aspect ratio of a message's picture, from the server or from an earlier load. */
export function messageAspectRatio({ special: { width, height } }: ChatMessage, address: string): number | undefined {
  return width && height ? height / width : aspectRatioOf(address)
}

export function storeAspectRatio(address: string, event: Event): number | undefined {
  const picture = event.target as HTMLImageElement
  if (!picture.naturalWidth)
    return undefined
  const ratio = picture.naturalHeight / picture.naturalWidth
  ratios.set(address, ratio)
  return ratio
}
