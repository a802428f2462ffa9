/*
 * Hands a material to WeChat or to the phone's share panel, with one exported function for each
 * way. A way first checks platform, channel and media, then gets the files it needs onto the
 * phone, calls the plugin and turns the outcome into a ShareAttemptResult. Reasons matter to the
 * caller, which decides by them whether to try another way. Nothing is remembered between calls;
 * copies that were saved earlier come in as paths.
 */
import { osName } from '@/platform/osName'
import { hasSharePanel, shareFiles } from '@/platform/sharePanel'
import { wechatAccess, type WechatMessage, type WechatScene } from '@/platform/wechat'
import { _downloadFile, _getLocalFileSize } from './album'
import {
  type Forwarded,
  forwardText,
  getMomentIntentEligibility,
  getMomentVideoEligibility,
  getOfficialShareEligibility,
  getVideoSessionShareEligibility,
  isTextOnlyMoment,
  mediaCounts,
  mediaOf,
  sceneOf,
  secureAddress,
  shareTitle,
} from './eligibility'
import type { MaterialMedia } from './materialForward.dto'
import { failureText, type ForwardOptions, isCancelError, logStep, reportProgress } from './reports'

/**
 * The result of one way to share a material. After a failure the next way is tried, unless the reason is "user_cancel".
 */
export interface ShareAttemptResult {
  /** the other app was opened with the material */
  ok: boolean
  /**
   * Set on failure: a code from a gate, from this module or from the plugin.
   */
  reason?: string
  /**
   * The error text of the plugin or download, where there is one.
   */
  message?: string
  /** the method that was used */
  adapter?: string
  /**
   * The copy on the phone. After a video was downloaded it is set even if sharing then fails.
   */
  localPath?: string
  uriSource?: string
  thumbnailPath?: string
  /**
   * "poster" for the video's own cover, "default" for the replacement.
   */
  thumbnailSource?: string
  /** the picture was saved to the album, even if sharing has failed */
  mediaStoreInserted?: boolean
}

/** WeChat's limit for thumbnails. */
export const VIDEO_SHARE_THUMB_MAX_BYTES = 20_480
export const DEFAULT_VIDEO_SHARE_THUMB = '/static/images/img_no_cover.png'

/**
 * Without an error the message key is left out altogether, since spreading false adds nothing.
 */
const failed = (reason: string, error?: unknown): ShareAttemptResult => ({ ok: false, reason, ...error !== undefined && { message: failureText(error) } })

/** Turns errors that a phone's plugins throw into a failed result, so that the next way is tried. */
const attempt = (work: () => Promise<ShareAttemptResult>) => work().catch((error: unknown) => failed('unexpected', error))

/**
 * A cover that is missing, empty, too large or can't be downloaded must not stop the share, so
 * each of these ends in the default picture. A cover of 20480 bytes is still used, one of 20481
 * isn't.
 */
export async function prepareMomentVideoThumbnail({ poster = '' }: Pick<MaterialMedia, 'poster'>) {
  const path = poster.trim() && await _downloadFile(poster.trim()).catch(() => '')
  const size = path ? await _getLocalFileSize(path) : 0
  return size > 0 && size <= VIDEO_SHARE_THUMB_MAX_BYTES
    ? { path, source: 'poster', size }
    : { path: DEFAULT_VIDEO_SHARE_THUMB, source: 'default', sizeBudget: VIDEO_SHARE_THUMB_MAX_BYTES }
}

/**
 * Uses shareCall only where shareService is absent. A failed send isn't repeated with the other
 * one.
 */
async function sendMessage(message: WechatMessage): Promise<ShareAttemptResult> {
  const { shareService, shareCall } = await wechatAccess()
  const send = shareService ?? shareCall
  if (!send)
    return failed('service_unavailable')
  try {
    await send(message)
    return { ok: true, adapter: shareService ? 'wechat_share_service' : 'wechat_share_call' }
  }
  catch (error) {
    // Lower case comes first because isCancelError matches only lower case: "User Cancel" has to
    // become user_cancel, or the next way would be tried after the member has cancelled.
    return failed(isCancelError(failureText(error).toLowerCase()) ? 'user_cancel' : 'sdk_fail', error)
  }
}

async function sendVideo(material: Forwarded, video: MaterialMedia, media: string, scene: WechatScene): Promise<ShareAttemptResult> {
  const { path, source } = await prepareMomentVideoThumbnail(video)
  const sent = await sendMessage({ scene, title: shareTitle(material), summary: forwardText(material), media, picture: path })
  // The thumbnail is added to failed results too, so that the caller can see which picture was
  // sent along.
  return { ...sent, thumbnailPath: path, thumbnailSource: source }
}

export const tryMomentVideoShare = (material: Forwarded, channel: string) => attempt(async () => {
  const gate = getMomentVideoEligibility(material, channel)
  // A refused gate already has the shape of a failed result and is returned as it is.
  return gate.ok ? sendVideo(material, gate.video, gate.url, 'WXSceneTimeline') : gate
})

/** Shares the first video as a card that plays it when opened. */
export const tryVideoCardShare = (material: Forwarded, channel: string) => attempt(async () => {
  // Has to come before sceneOf, which gives the clone the same scene as the ordinary chat and
  // would let it through.
  if (channel === 'weixin_clone')
    return failed('clone_unsupported')
  const scene = sceneOf(channel)
  if (!scene)
    return failed('invalid_channel')
  // Pictures, files and further videos don't refuse the card here; they are left out of it.
  const [video] = mediaOf(material).videos
  if (!video)
    return failed('no_video')
  const url = secureAddress(video)
  return url ? sendVideo(material, video, url, scene) : failed('video_url_not_https')
})

/** Shares the file of the first video, with the plugin on Android and with the phone's share panel elsewhere. */
export const tryNativeVideoSessionShare = (material: Forwarded, channel: string, options: ForwardOptions = {}) => attempt(async () => {
  const gate = getVideoSessionShareEligibility(material, channel)
  if (!gate.ok)
    return gate
  // The download is the only step counted. If it fails, the progress stays at 0 of 1.
  reportProgress(options, 0, 1)
  let localPath: string
  try {
    localPath = await _downloadFile(gate.video.url)
  }
  catch (error) {
    // Caught here to give the download its own reason; attempt would report it as unexpected.
    return failed('video_download_failed', error)
  }
  reportProgress(options, 1, 1)
  const share = osName() === 'android' ? shareVideoByPlugin : shareVideoBySystem
  return { ...await share(material, channel, localPath), localPath }
})

/**
 * Tries up to two ways. For weixin the video first goes directly to a chat, and any answer but ok
 * leads on to the system chooser. The clone goes straight to the chooser. A failed result
 * describes the chooser's answer, not that of the direct way.
 */
async function shareVideoByPlugin(material: Forwarded, channel: string, videoPath: string): Promise<ShareAttemptResult> {
  const { vmMomentIntentShare: plugin } = await wechatAccess()
  if (!plugin)
    return shareVideoBySystem(material, channel, videoPath)
  const video = { videoPath, contentText: forwardText(material) }
  const direct = channel === 'weixin' ? await plugin.shareVideoToWeChatSession(video) : undefined
  if (direct?.ok)
    return { ok: true, adapter: 'wechat_intent', uriSource: direct.uriSource }
  const chosen = await plugin.shareVideoWithSystemChooser(video)
  return chosen?.ok
    ? { ok: true, adapter: 'system_chooser', uriSource: chosen.uriSource }
    : { ok: false, reason: chosen?.reason || 'intent_share_failed', message: chosen?.message }
}

/**
 * The channel has no effect, as the member picks the target in the panel. The parameter gives both
 * video functions the same signature, so that either can be called in the same way.
 */
async function shareVideoBySystem(material: Forwarded, _channel: string, path: string): Promise<ShareAttemptResult> {
  if (!hasSharePanel())
    return failed('share_module_unavailable')
  try {
    await shareFiles([path], { title: shareTitle(material), text: forwardText(material) })
    return { ok: true, adapter: 'system_share_sheet' }
  }
  catch (error) {
    return failed(isCancelError(failureText(error).toLowerCase()) ? 'user_cancel' : 'system_share_fail', error)
  }
}

/** Shares one picture with WeChat's share screen. */
export const tryOfficialWeChatShare = (material: Forwarded, channel: string) => attempt(async () => {
  const gate = getOfficialShareEligibility(material, channel)
  if (!gate.ok)
    return gate
  const { shareCall } = await wechatAccess()
  if (!shareCall)
    return failed('service_unavailable')
  // A failed download becomes an empty path, which the next check turns into a reason of its own.
  const picture = await _downloadFile(gate.image.url).catch(() => '')
  if (!picture)
    return failed('image_download_failed')
  try {
    await shareCall({ scene: gate.scene, summary: forwardText(material), picture })
    return { ok: true }
  }
  catch (error) {
    return failed(isCancelError(failureText(error)) ? 'user_cancel' : 'sdk_fail', error)
  }
})

interface MomentIntentOptions {
  /** shares the first of several pictures; the others are already in the album */
  allowPreparedMulti?: boolean
  /**
   * When left out, it depends on whether a saved copy was passed.
   */
  requireMediaStore?: boolean
}

/** Passes one picture and the text to the moments composer. `savedPaths` are copies that are already on the phone. */
export async function tryMomentIntentShare(material: Forwarded, channel: string, savedPaths: string[], options: MomentIntentOptions = {}): Promise<ShareAttemptResult> {
  // Platform and gate come before wechatAccess and the download, so a refused share costs no
  // request.
  if (osName() !== 'android') {
    logStep('skip_platform')
    return failed('android_only')
  }
  const { images } = mediaOf(material)
  const gate = getMomentIntentEligibility(material, channel, options)
  if (!gate.ok) {
    logStep('skip_gate', { channel, reason: gate.reason, ...mediaCounts(material) })
    return gate
  }
  const { vmMomentIntentShare: plugin } = await wechatAccess()
  if (!plugin)
    return failed('service_unavailable')
  const reusable = savedPaths.filter(Boolean)
  // True by default only without a usable copy: savedPaths of ['', 'a.jpg'] leave one path and
  // give false. An explicit true or false wins.
  const requireMediaStore = options.requireMediaStore ?? !reusable.length
  logStep('start', { channel, images: images.length, reusable: reusable.length, requireMediaStore })
  // The first saved copy spares the download. Otherwise images[0] exists, because the gate refuses
  // a material without pictures.
  const localPath = reusable[0] ?? await _downloadFile(images[0]!.url).catch(() => '')
  if (!localPath) {
    logStep('download_failed')
    return failed('image_download_failed')
  }
  try {
    const answer = await plugin.shareSingleImageToMoments({ imagePath: localPath, contentText: forwardText(material), requireMediaStore })
    // A missing answer counts as a failure with intent_share_failed, instead of throwing here.
    const { ok = false, reason, message, mediaStoreInserted } = answer ?? {}
    logStep(ok ? 'success' : 'failed', { reason, mediaStoreInserted })
    return ok ? { ok, localPath, mediaStoreInserted } : { ok, reason: reason || 'intent_share_failed', message, mediaStoreInserted }
  }
  catch (error) {
    logStep('unexpected', { message: failureText(error) })
    return failed('unexpected')
  }
}

/** Passes only the text to the moments composer. */
export async function tryMomentIntentTextShare(material: Forwarded, channel: string): Promise<ShareAttemptResult> {
  if (osName() !== 'android') {
    logStep('text_skip_platform')
    return failed('android_only')
  }
  // Also refuses empty text, so the composer isn't opened with nothing to post.
  if (!isTextOnlyMoment(material, channel)) {
    logStep('text_skip_gate', { channel, ...mediaCounts(material) })
    return failed('not_text_only_moment')
  }
  const { vmMomentIntentShare: plugin } = await wechatAccess()
  if (!plugin)
    return failed('service_unavailable')
  try {
    // As with pictures, no answer ends as a failed result rather than in the catch below.
    const { ok = false, reason, message } = await plugin.shareTextToMoments({ contentText: forwardText(material) }) ?? {}
    logStep(ok ? 'text_intent_success' : 'text_intent_failed', { reason })
    return ok ? { ok } : { ok, reason: reason || 'intent_text_share_failed', message }
  }
  catch (error) {
    logStep('text_intent_unexpected', { message: failureText(error) })
    return failed('unexpected')
  }
}

/** Shares several pictures with the phone's share panel, where the member selects WeChat. */
export async function trySystemShareMultiImages(material: Forwarded, savedPaths: string[]): Promise<ShareAttemptResult> {
  if (osName() !== 'android')
    return failed('ios_unsupported')
  if (!hasSharePanel())
    return failed('share_module_unavailable')
  // Empty paths go before the count: ['a.jpg', ''] is refused with less_than_two_images instead of
  // opening the panel for one picture.
  const paths = savedPaths.filter(Boolean)
  if (paths.length < 2)
    return failed('less_than_two_images')
  try {
    await shareFiles(paths, { text: forwardText(material) })
    return { ok: true }
  }
  catch (error) {
    return failed(isCancelError(failureText(error)) ? 'user_cancel' : 'system_share_fail', error)
  }
}
