/*
 * Answers WeChat calls with dialogs, offering a different set of methods for iOS, Android and
 * other systems. The two families of share methods report a refusal differently: `share` rejects,
 * while those made by `shareTo` resolve with `ok: false`.
 */
import { osName } from './osName'
import { showModal } from './ui'
import type { WechatAccess, WechatMessage } from './wechat'

async function isSent(place: string, content: string) {
  const { confirmed } = await showModal({ title: `${place}（模拟）`, content, confirmText: '发送' })
  return confirmed
}

/**
 * Resolves without a value once confirmed; a refusal rejects with "cancel" as the message. An
 * empty title or summary leaves no blank line in the dialog.
 */
async function share({ scene, title, summary }: WechatMessage) {
  if (!await isSent(scene === 'WXSceneTimeline' ? '微信朋友圈' : '微信好友', [title, summary].filter(Boolean).join('\n')))
    throw new Error('cancel')
}

/**
 * Makes one method per place. Callers have to check `ok`, since a refusal doesn't throw.
 */
const shareTo = (place: string) => async ({ contentText }: { contentText: string }) =>
  await isSent(place, contentText) ? { ok: true, uriSource: 'simulated' } : { ok: false, reason: 'user_cancel' }

const launch = () => void showModal({ title: '微信（模拟）', content: '微信已打开', showCancel: false })

/**
 * Instead of WeChat, a dialog lets the member choose the result. The available methods depend on the system in the
 * browser's user agent.
 */
export function simulatedWechat(): WechatAccess {
  const system = osName()
  if (system === 'ios')
    return { shareService: share, shareCall: share, launch }
  if (system !== 'android')
    return {}
  // Only Android gets `isInstalled` and the intent methods.
  return {
    shareService: share,
    shareCall: share,
    launch,
    isInstalled: () => false,
    vmMomentIntentShare: {
      shareSingleImageToMoments: shareTo('微信朋友圈：图片'),
      shareTextToMoments: shareTo('微信朋友圈：文字'),
      shareVideoToWeChatSession: shareTo('微信好友：视频'),
      shareVideoWithSystemChooser: shareTo('系统分享：视频'),
    },
  }
}
