/*
 * Turns the outcome of a forward into a dialog's title and text, or into undefined when no dialog
 * is needed.
 */
import type { ForwardOutcome } from '@/utils/materialForward'

const titles: Record<string, string> = {
  video_session_native: '微信视频分享',
  video_session_card: '微信视频卡片',
  moment_video_sdk: '微信视频分享',
  moment_first_image_handoff: '图片已准备',
  moment_manual_all_images: '请手动发布',
  moment_manual_video: '请手动发布',
}

/** The instructions for the member after another app was opened. */
export function outcomeMessage({ action, guidance, settingsRequested }: ForwardOutcome): { title: string, content: string } | undefined {
  const title = titles[action]
  const content = guidance?.trim()
  // An action without an entry in `titles` and a guidance of mere spaces both end here as
  // undefined.
  return title && content && !settingsRequested ? { title, content } : undefined
}
