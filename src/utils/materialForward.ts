/*
 * Tries the ways to hand a material to WeChat from the most direct to the most manual.
 * `runForward` copies the text, then `forwardToWeChat` chains the steps for the channel: a step
 * returns undefined to pass the material on, and an outcome to end the chain. Where the direct
 * ways fail, the media are saved to the album and WeChat is opened for the member to finish by
 * hand. Steps return `guidance` unadapted, and `runForward` fits it to the state of the clipboard;
 * a step that shows a toast has to adapt that message itself.
 */
import { core } from '@/core'
import { savedMessage } from '@/platform/album'
import { osName } from '@/platform/osName'
import {
  type AlbumSaveSummary,
  buildSaveItems,
  type MediaSaveItem,
  prepareMomentMultiImages,
  reportSaveFailures,
  saveItemToAlbum,
  saveMediaToAlbum,
  type SaveOptions,
  summarizeSaveItems,
} from './materialForward/album'
import {
  type Forwarded,
  getMomentIntentEligibility,
  getMomentMultiImageEligibility,
  getVideoSessionShareEligibility,
  isTextOnlyMoment,
  mediaCounts,
  mediaOf,
} from './materialForward/eligibility'
import { launchWeChat } from './materialForward/launching'
import { logStep, reportProgress } from './materialForward/reports'
import {
  type ShareAttemptResult,
  tryMomentIntentShare,
  tryMomentIntentTextShare,
  tryMomentVideoShare,
  tryNativeVideoSessionShare,
  tryOfficialWeChatShare,
  trySystemShareMultiImages,
  tryVideoCardShare,
} from './materialForward/shares'

/**
 * The result of a forward. Only `action`, `guidance`, the counts and `settingsRequested` are shown; the rest is for
 * diagnosis.
 */
export interface ForwardOutcome extends Partial<AlbumSaveSummary> {
  action: string
  /** the channel */
  scene?: string
  /**
   * for the caller to show; absent when a toast or dialog has already told the member what to do,
   * and after a cancellation
   */
  guidance?: string
  /** the app has tried to open WeChat */
  launchRequested?: boolean
  /** the first picture was passed to the moments composer */
  firstImageHandoff?: boolean
  /** number of the other pictures that were saved to the album */
  remainingSavedCount?: number
  /**
   * false if the pictures weren't completely prepared, so that the composer wasn't tried
   */
  handoffAttempted?: boolean
  handoffReason?: string
  /**
   * the picture went to the composer before anything was saved to the album
   */
  launchOptimized?: boolean
  localPath?: string
  adapter?: string
  uriSource?: string
  thumbnailPath?: string
  thumbnailSource?: string
  videoCount?: number
  /** why sharing directly has failed */
  directShareReason?: string
  reason?: string
  mediaMode?: string
  /** always false, because WeChat doesn't report whether the member has published */
  publishConfirmed?: false
}

interface Forward {
  material: Forwarded
  channel: string
  options: SaveOptions
  /** adapts a message if copying the text has failed */
  withClipboardState: (text: string) => string
}

/**
 * A failure leads to the next way, but a cancellation has to be told apart from it, or the member
 * would be shown yet another share screen.
 */
const isCancelled = ({ reason }: ShareAttemptResult) => reason === 'user_cancel'
const empty = () => summarizeSaveItems()

/** False when there is no text, or copying has failed. */
export async function copyText({ content }: Forwarded): Promise<boolean> {
  if (content)
    return core.copy(String(content), '文案已复制')
  core.toast('该素材无文案')
  return false
}

/** Returns a function that replaces "文案已复制" in messages if the text couldn't be copied. */
const clipboardStateAfter = ({ content }: Forwarded, isCopied: boolean) => (text: string) => {
  if (isCopied || !content || !/文案已复制|粘贴文案/.test(text))
    return text
  // Cuts from '文案已复制' to the end, with the punctuation before it: '请选择好友；文案已复制，可粘贴。' leaves
  // '请选择好友'. A message that only mentions '粘贴文案' keeps its words and gets the notice appended.
  // Adapting such a message twice would append the notice twice.
  const rest = text.replace(/[；，。]?文案已复制.*/s, '').replace(/。$/, '')
  return [rest, '文案未能复制，请长按素材文字手动复制'].filter(Boolean).join('。')
}

/**
 * Copies the text itself, because for an unknown channel nothing has been copied yet. After an
 * error in `runForward` the text may thus be copied a second time.
 */
export async function fallbackToManual(material: Forwarded): Promise<false> {
  const withClipboardState = clipboardStateAfter(material, await copyText(material))
  core.toast(withClipboardState('文案已复制，请手动保存素材后在微信中完成转发'))
  return false
}

/**
 * Forwards a material in the most direct way that the phone and the media allow. The member always has to finish in
 * WeChat, so the result has instructions for that. False when only the text could be copied.
 */
export async function runForward(material: Forwarded, channel: string, options: SaveOptions = {}): Promise<ForwardOutcome | AlbumSaveSummary | false> {
  try {
    if (channel === 'copy_text') {
      await copyText(material)
      return { action: 'copy_text' }
    }
    // These returns need `await`: without it a rejection would bypass the `catch` below, and the
    // member would get no fallback.
    if (channel === 'save_album')
      return await saveMediaToAlbum(material, options)
    if (!['weixin', 'moments', 'weixin_clone'].includes(channel))
      return await fallbackToManual(material)
    // Browsers allow access to the clipboard only shortly after a tap, so the text is copied first.
    const withClipboardState = clipboardStateAfter(material, await copyText(material))
    const outcome = await forwardToWeChat({ material, channel, options, withClipboardState })
    return outcome.guidance ? { ...outcome, guidance: withClipboardState(outcome.guidance) } : outcome
  }
  catch (error) {
    console.error('Forwarding a material failed:', error)
    return fallbackToManual(material)
  }
}

async function forwardToWeChat(forward: Forward): Promise<ForwardOutcome> {
  const { material, channel } = forward
  // `??` goes on only after undefined. `shareFromAlbum` has to come last, because it returns an
  // outcome in every case.
  if (channel !== 'moments')
    return await shareSessionVideo(forward) ?? shareFromAlbum(forward)
  // A single video is enough to take this way; pictures beside it are at most saved to the album.
  if (mediaOf(material).videos.length)
    return shareMomentVideo(forward)
  return await shareMomentPictures(forward) ?? await shareMomentText(forward) ?? shareFromAlbum(forward)
}

async function shareMomentVideo({ material, channel, options }: Forward): Promise<ForwardOutcome> {
  const shared = await tryMomentVideoShare(material, channel)
  if (shared.ok) {
    const { adapter, thumbnailPath, thumbnailSource } = shared
    const guidance = '已进入微信视频分享界面，请确认视频和文案后自行发表。'
    return { ...empty(), action: 'moment_video_sdk', scene: channel, guidance, adapter, thumbnailPath, thumbnailSource, publishConfirmed: false }
  }
  if (isCancelled(shared))
    return { ...empty(), action: 'user_cancel', scene: channel, mediaMode: 'video' }

  // Saves the pictures as well as the videos. The guidance therefore looks for a saved video and
  // not at the count: with a lost video and one saved picture, `savedCount` is 1, but the message
  // reports a failure. WeChat isn't opened if the member was sent to the settings.
  const album = await saveMediaToAlbum(material, { ...options, silentFailureToast: true })
  return {
    ...album,
    action: 'moment_manual_video',
    scene: channel,
    guidance: album.localMedia.some(({ type }) => type === 'video')
      ? savedMessage('视频已保存到相册。请进入朋友圈，从相册选择视频并粘贴文案后自行发表。')
      : '视频未能保存到相册，请检查相册权限或网络后重试；当前未完成朋友圈发布。',
    directShareReason: shared.reason,
    launchRequested: !album.settingsRequested && await launchWeChat(),
    publishConfirmed: false,
  }
}

/** The items with the first one marked as saved, because it was passed to the moments composer. */
const withFirstSaved = (items: MediaSaveItem[], via: MediaSaveItem['savedVia'], localPath = items[0]!.localPath) =>
  items.map((item, index) => index ? item : { ...item, localPath, saved: true, status: 'saved' as const, savedVia: via })

const firstPictureGuidance = '首图已带入朋友圈编辑页，请确认图片和文案后自行发表。'

/**
 * Android only: passes one picture to the moments composer, or the first of several after saving the others to the
 * album.
 */
async function shareMomentPictures({ material, channel, options }: Forward): Promise<ForwardOutcome | undefined> {
  // This ends the chain, because it saves the pictures itself and returns an outcome even if the
  // composer fails.
  if (osName() === 'android' && getMomentMultiImageEligibility(material, channel).ok)
    return forwardMomentMultiImages(material, options)

  const gate = getMomentIntentEligibility(material, channel)
  if (!gate.ok) {
    logStep('early_skip_gate', { reason: gate.reason, ...mediaCounts(material) })
    return
  }
  reportProgress(options, 0, 1)
  // The list of paths is empty, since nothing is saved yet. After a failure `shareFromAlbum` saves
  // the picture, with the progress starting again at 0, and `shareSavedMoment` tries the composer
  // once more with the saved path.
  const shared = await tryMomentIntentShare(material, channel, [])
  if (!shared.ok) {
    logStep('early_intent_not_used', shared)
    return
  }
  // The items are new and have no path, so it comes from the share. Without a path the picture
  // would count neither as saved nor as failed.
  const summary = summarizeSaveItems(withFirstSaved(buildSaveItems(material), 'moment_handoff', shared.localPath))
  reportProgress(options, 1, 1, summary)
  return {
    ...summary,
    action: 'moment_first_image_handoff',
    scene: channel,
    guidance: firstPictureGuidance,
    localPath: shared.localPath,
    launchOptimized: true,
    firstImageHandoff: true,
    remainingSavedCount: 0,
  }
}

/**
 * Needs a material that passes `getMomentMultiImageEligibility`; otherwise `items` is empty and
 * saving its first element throws. The other pictures are saved before the composer gets the first
 * one, because the guidance tells the member to find them in the album. With 4 pictures the
 * progress runs from 0/4 to 3/4 during the preparation and reaches 4/4 at the end.
 */
export async function forwardMomentMultiImages(material: Forwarded, options: SaveOptions = {}): Promise<ForwardOutcome> {
  const prepared = await prepareMomentMultiImages(material, options)
  let { items } = prepared
  const count = items.length
  // One lost picture is enough to skip the composer. If the third of 4 is lost, the second and
  // fourth are already saved and the first is saved below: 3 saved, 1 failed.
  const isPrepared = prepared.firstReady && prepared.remainingReady
  const handoff = isPrepared
    ? await tryMomentIntentShare(material, 'moments', [items[0]!.localPath], { allowPreparedMulti: true, requireMediaStore: true })
    : undefined

  if (handoff?.ok) {
    const summary = summarizeSaveItems(withFirstSaved(items, 'moment_handoff'))
    reportProgress(options, count, count, summary)
    return {
      ...summary,
      action: 'moment_first_image_handoff',
      scene: 'moments',
      guidance: `首图已带入朋友圈，另外${count - 1}张已保存到相册。若编辑页不能追加，请返回朋友圈并从相册一次选择全部${count}张图片。`,
      firstImageHandoff: true,
      remainingSavedCount: count - 1,
    }
  }

  // The failed attempt has already put the first picture into the media store. Once marked as
  // saved, it is skipped by `saveItemToAlbum`, which takes only downloaded items, so it isn't
  // saved twice.
  if (handoff?.mediaStoreInserted)
    items = withFirstSaved(items, 'moment_handoff_media_store')
  // Changes the item in place and records a failure there instead of throwing, so it has to run
  // before the summary.
  await saveItemToAlbum(items[0]!)
  const summary = summarizeSaveItems(items)
  reportProgress(options, count, count, summary)
  const failureReport = await reportSaveFailures(items, { ...options, silentFailureToast: true })
  const { savedCount, failedCount } = summary
  const saved = `已保存${savedCount}张，失败${failedCount}张`
  // Without failures all pictures were ready, so the composer was tried and didn't take the first
  // one. If it was tried and a picture has failed, that can only be the first: of 3 pictures, 2
  // are saved and 1 failed.
  return {
    ...summary,
    ...failureReport,
    action: 'moment_manual_all_images',
    scene: 'moments',
    guidance: !failedCount
      ? `全部${savedCount}张图片已保存。首图交接未完成，请进入朋友圈并从相册一次选择全部图片。`
      : handoff
        ? `首图交接失败；${saved}。请重试失败图片后再从朋友圈相册选择。`
        : `图片准备不完整：${saved}，未启动首图交接。请重试失败图片后再从朋友圈相册选择。`,
    firstImageHandoff: false,
    handoffAttempted: isPrepared,
    handoffReason: handoff?.reason || 'incomplete_preparation',
    launchRequested: !failureReport.settingsRequested && await launchWeChat(),
    remainingSavedCount: items.slice(1).filter(({ saved }) => saved).length,
  }
}

async function shareSessionVideo({ material, channel, options }: Forward): Promise<ForwardOutcome | undefined> {
  const gate = getVideoSessionShareEligibility(material, channel)
  if (!gate.ok)
    return
  const cancelled = { ...empty(), action: 'user_cancel', scene: channel, mediaMode: 'video' }
  // The video itself is tried before the card, which the recipient has to open to play it. If the
  // card works, `directShareReason` keeps the reason why this attempt failed.
  const native = await tryNativeVideoSessionShare(material, channel, options)
  if (native.ok) {
    if (gate.videoCount > 1)
      core.toast('该素材有多个视频，本次仅发送第 1 个')
    // The adapter tells which screen is open: WeChat's own list of friends for 'wechat_intent',
    // otherwise the share panel, where WeChat has yet to be chosen.
    return {
      ...empty(),
      action: 'video_session_native',
      scene: channel,
      guidance: native.adapter === 'wechat_intent'
        ? '已进入微信「选择好友」页并带上视频，选好联系人即可发送；文案已复制，可在输入框粘贴。'
        : '已拉起系统分享面板并带上视频，请选择微信 → 好友；文案已复制，可在输入框粘贴。',
      adapter: native.adapter,
      uriSource: native.uriSource,
      videoCount: gate.videoCount,
      publishConfirmed: false,
    }
  }
  if (isCancelled(native))
    return cancelled

  const card = await tryVideoCardShare(material, channel)
  if (card.ok) {
    return {
      ...empty(),
      action: 'video_session_card',
      scene: channel,
      guidance: '已进入微信分享界面，请选择好友/群聊。发出的是视频卡片，对方点开即可播放；文案已复制。',
      adapter: card.adapter,
      thumbnailPath: card.thumbnailPath,
      thumbnailSource: card.thumbnailSource,
      directShareReason: native.reason,
      publishConfirmed: false,
    }
  }
  return isCancelled(card) ? cancelled : undefined
}

async function shareMomentText({ material, channel, withClipboardState }: Forward): Promise<ForwardOutcome | undefined> {
  if (!isTextOnlyMoment(material, channel))
    return
  const shared = await tryMomentIntentTextShare(material, channel)
  if (shared.ok) {
    core.toast('已拉起朋友圈发布页，请确认文案后发表')
    return { action: 'moment_intent_text_share', scene: channel, savedCount: 0, localPaths: [] }
  }
  logStep('text_only_manual_launch', shared)
  // A text alone leaves nothing to save to the album, so this step opens WeChat itself instead of
  // passing the material on.
  const launchRequested = await launchWeChat()
  core.toast(withClipboardState('文案已复制，请在微信朋友圈长按相机发布纯文字并粘贴文案'))
  return { action: 'launch_wechat_text_only', scene: channel, reason: shared.reason, savedCount: 0, localPaths: [], launchRequested }
}

/** The fallback for all channels: saves the media to the album, where the member selects them in WeChat. */
async function shareFromAlbum({ material, channel, options, withClipboardState }: Forward): Promise<ForwardOutcome> {
  const { images, videos } = mediaOf(material)
  const isMoment = channel === 'moments'
  // For moments the guidance below reports the failures; the other channels need the toast.
  const album = await saveMediaToAlbum(material, { ...options, silentFailureToast: isMoment })
  const manualOutcome = { ...album, action: 'moment_manual_all_images', scene: channel, firstImageHandoff: false }
  // Ends before any sharing or launch, which would take the member away from the settings.
  if (album.settingsRequested) {
    return isMoment && images.length
      ? { ...manualOutcome, guidance: '已打开相册权限设置，请授权后返回重试；当前未拉起微信。', launchRequested: false }
      : { ...album, action: 'album_permission_settings', launchRequested: false }
  }

  // The clone has no direct way at this point and goes straight to the launch.
  const shared = isMoment ? await shareSavedMoment(material, album) : channel === 'weixin' ? await shareSaved(material, album) : undefined
  if (shared)
    return shared

  const launchRequested = await launchWeChat({ clone: channel === 'weixin_clone' })
  if (isMoment && images.length) {
    const { savedCount, failedCount } = album
    const guidance = failedCount
      ? `图片准备不完整：已保存${savedCount}张，失败${failedCount}张。请重试失败图片后再从朋友圈相册选择。`
      : savedMessage('图片已保存到相册，请进入朋友圈并从相册选择图片，粘贴文案后自行发表。')
    return { ...manualOutcome, guidance, launchRequested }
  }
  // Moments without pictures end here too, for example with just a file.
  core.toast(withClipboardState(`请在微信中选择好友/群聊，编辑框粘贴文案后从相册选${videos.length ? '视频' : '图'}`))
  return { ...album, action: 'launch_wechat', launchRequested }
}

async function shareSavedMoment(material: Forwarded, album: AlbumSaveSummary): Promise<ForwardOutcome | undefined> {
  const shared = await tryMomentIntentShare(material, 'moments', album.localPaths)
  if (shared.ok)
    return { ...album, action: 'moment_first_image_handoff', scene: 'moments', guidance: firstPictureGuidance, firstImageHandoff: true, remainingSavedCount: 0 }
  logStep('saved_intent_not_used', shared)
}

/** Uses WeChat's share screen for one picture, and the phone's share panel for several. */
async function shareSaved(material: Forwarded, album: AlbumSaveSummary): Promise<ForwardOutcome | undefined> {
  // Keeps the counts of the album, unlike a cancelled video share, because the media are already
  // saved by now.
  const cancelled = { ...album, action: 'user_cancel' }
  const official = await tryOfficialWeChatShare(material, 'weixin')
  if (official.ok) {
    core.toast('已拉起微信会话页')
    return { ...album, action: 'official_sdk', scene: 'weixin' }
  }
  if (isCancelled(official))
    return cancelled

  const { images, videos, files } = mediaOf(material)
  // The panel gets all pictures or none: if 2 of 3 were saved, the member selects them by hand.
  // Videos and files rule it out, because `savedCount` would include the videos, and files aren't
  // saved to the album at all.
  if (images.length < 2 || album.savedCount !== images.length || videos.length || files.length)
    return
  const shared = await trySystemShareMultiImages(material, album.localPaths)
  if (shared.ok) {
    core.toast('已拉起系统分享面板，请选择微信→好友')
    return { ...album, action: 'system_share' }
  }
  return isCancelled(shared) ? cancelled : undefined
}
