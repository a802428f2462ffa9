/*
 * Picks a video, reads its poster and size if possible, and hands everything to postmedia as one
 * message.
 */
import { chooseVideo as pickVideo } from '@/platform/media'
import { videoInfo } from '@/platform/videos'
import { kinds } from '@/shared/chat'
import type { Conversation } from '../conversation/useConversation'
import { uploadSource } from './sendPictures'

export async function chooseVideo({ chat, postmedia, takeQuote }: Conversation) {
  chat.authorizeText = '需要获取视频发送给好友，请选择允许访问'
  const picked = await pickVideo()
  if (!picked)
    return
  // Videos that this phone can't play are sent as well, because other phones may play them.
  const info = await videoInfo(picked.path).catch(() => undefined)
  // Without readable information the poster, width and height are undefined and the video is sent
  // regardless. takeQuote runs only here, after a video was picked, so cancelling the picker
  // doesn't take the quote.
  postmedia({
    highmode: kinds.video,
    files: { file: picked.file, address: picked.path, poster: info?.poster && { file: info.poster.file, address: info.poster.path } },
    medium: { type: 'video', fields: { resfrom: uploadSource(chat.type) } },
    special: { type: 'normal', value: '', width: info?.width, height: info?.height },
    ...takeQuote(),
  })
}
