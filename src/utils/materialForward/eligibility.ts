/*
 * Decides from a material's media and the chosen channel which ways of sharing are open, without
 * calling WeChat or the phone. A gate sorts the media with mediaOf and answers either ok with the
 * values that the share needs, or a reason code that the caller logs or returns as its own result.
 * The helpers for text, title, scene and address shape what is then handed to WeChat.
 */
import type { WechatScene } from '@/platform/wechat'
import type { MaterialItem, MaterialKind, MaterialMedia } from './materialForward.dto'

export type Channel = 'copy_text' | 'save_album' | 'weixin' | 'moments' | 'weixin_clone'

/** The fields of a material that forwarding needs. */
export type Forwarded = Pick<MaterialItem, 'content' | 'title' | 'media'>

const MAX_TEXT_LENGTH = 1000
const MAX_TITLE_LENGTH = 60

/**
 * Entries without an address are dropped, so two pictures of which one has an empty url pass the
 * gates as a single picture. A missing media object, or a kind that isn't an array, gives an empty
 * list.
 */
export function mediaOf({ media }: Forwarded): { images: MaterialMedia[], videos: MaterialMedia[], files: MaterialMedia[] } {
  const ofKind = (kind: MaterialKind) => Array.isArray(media?.[kind]) ? media[kind].filter(({ url }) => url) : []
  return { images: ofKind('image'), videos: ofKind('video'), files: ofKind('file') }
}

/** For log messages. */
export function mediaCounts(material: Forwarded) {
  const { images, videos, files } = mediaOf(material)
  return { images: images.length, videos: videos.length, files: files.length }
}

/** The text of a share, shortened to WeChat's limit. The clipboard gets the whole text. */
export const forwardText = ({ content }: Forwarded) => String(content ?? '').slice(0, MAX_TEXT_LENGTH)

/**
 * A title of only spaces falls back to the start of the text. The fixed title is used only when
 * that is empty too.
 */
export const shareTitle = (material: Forwarded) =>
  (material.title?.trim() || forwardText(material)).slice(0, MAX_TITLE_LENGTH) || '素材视频'

/**
 * Undefined for channels that don't lead to WeChat, such as copy_text and save_album; callers
 * refuse these as invalid_channel.
 */
export const sceneOf = (channel: string): WechatScene | undefined =>
  channel === 'moments' ? 'WXSceneTimeline' : channel === 'weixin' || channel === 'weixin_clone' ? 'WXSceneSession' : undefined

/** The trimmed address; undefined without HTTPS, which WeChat requires for videos. */
export function secureAddress(video: MaterialMedia): string | undefined {
  const url = String(video.url).trim()
  return /^https:\/\/[^\s/?#]+(?:$|[/?#])/i.test(url) ? url : undefined
}

/**
 * The literal false lets TypeScript tell a refusal from a success once ok has been checked.
 */
interface Refused {
  ok: false
  reason: string
}

const refused = (reason: string): Refused => ({ ok: false, reason })

/**
 * Whether the moments composer accepts the material's only picture, or the first of several with `allowPreparedMulti`.
 */
export function getMomentIntentEligibility(material: Forwarded, channel: string, { allowPreparedMulti = false } = {}) {
  const { images, videos, files } = mediaOf(material)
  if (channel !== 'moments')
    return refused('not_moments')
  if (videos.length || files.length)
    return refused('has_video_or_file')
  if (!images.length)
    return refused('no_image')
  // With allowPreparedMulti three pictures pass, and imageCount is then 3 although only one is
  // handed over.
  if (images.length > 1 && !allowPreparedMulti)
    return refused('image_count_not_one')
  return { ok: true as const, imageCount: images.length }
}

export function getMomentMultiImageEligibility(material: Forwarded, channel: string) {
  const { images, videos, files } = mediaOf(material)
  if (channel !== 'moments')
    return refused('not_moments')
  if (videos.length || files.length)
    return refused('has_video_or_file')
  if (images.length < 2)
    return refused('less_than_two_images')
  return { ok: true as const, imageCount: images.length }
}

export function getMomentVideoEligibility(material: Forwarded, channel: string) {
  const { images, videos: [video, ...others], files } = mediaOf(material)
  if (channel !== 'moments')
    return refused('not_moments')
  if (images.length || files.length)
    return refused('mixed_media')
  if (!video || others.length)
    return refused(video ? 'video_count_not_one' : 'no_video')
  const url = secureAddress(video)
  return url ? { ok: true as const, video, url } : refused('video_url_not_https')
}

/** Whether the first video can be sent to a chat. */
export function getVideoSessionShareEligibility(material: Forwarded, channel: string) {
  const { images, videos, files } = mediaOf(material)
  if (channel !== 'weixin' && channel !== 'weixin_clone')
    return refused('not_session_channel')
  // Checked before the mixed media, so a material of pictures alone is refused with no_video.
  // Several videos pass, and videoCount tells how many there are.
  if (!videos[0])
    return refused('no_video')
  if (images.length || files.length)
    return refused('mixed_media')
  return { ok: true as const, video: videos[0], videoCount: videos.length }
}

/** Whether WeChat's share screen accepts the material, which needs exactly one picture. */
export function getOfficialShareEligibility(material: Forwarded, channel: string) {
  const { images: [image, ...others], videos, files } = mediaOf(material)
  const scene = sceneOf(channel)
  if (!scene)
    return refused('invalid_channel')
  if (videos.length || files.length)
    return refused('has_video_or_file')
  if (!image || others.length)
    return refused('image_count_not_one')
  return { ok: true as const, scene, image }
}

/**
 * Media without an address doesn't count, so a text whose only picture has an empty url is still
 * text only.
 */
export function isTextOnlyMoment(material: Forwarded, channel: string): boolean {
  const { images, videos, files } = mediaOf(material)
  return channel === 'moments' && forwardText(material) !== '' && !images.length && !videos.length && !files.length
}
