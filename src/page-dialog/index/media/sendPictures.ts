import { type ChosenFile, chooseImages } from '@/platform/media'
import { type CompressOptions, pictureSize } from '@/platform/pictures'
import { openSurface } from '@/platform/ui'
import { kinds } from '@/shared/chat'
import type { Conversation } from '../conversation/useConversation'
import PictureReview from './PictureReview.vue'

const MAX_PICTURES = 9
/** Not loaded on demand, so that pictures can be sent offline. */
const review = async () => ({ default: PictureReview })

/** The server may require compression. Originals are then compressed as well, but keep their size in pixels. */
function compression(original: boolean, quality: number): CompressOptions | undefined {
  if (!original)
    return quality ? { quality } : {}
  return quality ? { quality, maxSide: Infinity } : undefined
}

export async function chooseImage({ chat, postmedia, takeQuote }: Conversation) {
  chat.authorizeText = '需要获取图片发送给好友，请选择允许访问'
  const picked = await chooseImages({ count: MAX_PICTURES })
  if (!picked)
    return
  const choice = await openSurface<{ pictures: ChosenFile[], original: boolean }>(review, { pictures: picked })
  const sent = choice?.pictures ?? []
  picked.filter(picture => !sent.includes(picture)).forEach(({ path }) => URL.revokeObjectURL(path))
  if (!choice)
    return

  const medium = { type: 'image' as const, fields: { resfrom: uploadSource(chat.type) }, compress: compression(choice.original, chat.data.imgcompress) }
  const sizes = await Promise.all(sent.map(({ file }) => pictureSize(file).catch(() => undefined)))
  const quoted = takeQuote()
  sent.forEach(({ file, path }, index) => postmedia({
    highmode: kinds.image,
    files: { file, address: path },
    medium,
    special: { type: 'normal', value: '', ...sizes[index] },
    // Only the first picture carries the quote.
    ...index ? {} : quoted,
  }))
}

/** The server's category for files that are uploaded in a conversation. */
export const uploadSource = (type: string) => type === 'group' ? 'group-message' : 'single-message'
