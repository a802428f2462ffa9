import { isOnLocalhost } from './localServer'
import { shell } from './shell'

export type WechatScene = 'WXSceneSession' | 'WXSceneTimeline'

export interface WechatMessage {
  scene: WechatScene
  title?: string
  summary: string
  /** the web address of a video */
  media?: string
  /** a local picture; of a video its thumbnail */
  picture?: string
}

interface ShareResult {
  ok: boolean
  /** why not; "user_cancel" when the member changed their mind */
  reason?: string
  message?: string
}

/** The plugin answers synchronously, its simulation asynchronously. */
type Answer<Result> = Result | undefined | Promise<Result | undefined>

export interface ShareSingleImageToMomentsOptions {
  imagePath: string
  contentText: string
  /** The picture isn't in the album yet. */
  requireMediaStore: boolean
}

export interface ShareTextToMomentsOptions {
  contentText: string
}

export interface ShareVideoToWeChatOptions {
  videoPath: string
  contentText: string
}

/** The app's plugin for Android, which passes local files and texts to WeChat. */
interface MomentIntentShare {
  /** `mediaStoreInserted`: the picture has been saved to the album, even if sharing has failed. */
  shareSingleImageToMoments: (options: ShareSingleImageToMomentsOptions) => Answer<ShareResult & { mediaStoreInserted?: boolean }>
  shareTextToMoments: (options: ShareTextToMomentsOptions) => Answer<ShareResult>
  /** `uriSource`: how the other app accesses the file */
  shareVideoToWeChatSession: (options: ShareVideoToWeChatOptions) => Answer<ShareResult & { uriSource?: string }>
  shareVideoWithSystemChooser: (options: ShareVideoToWeChatOptions) => Answer<ShareResult & { uriSource?: string }>
}

/** The ways to reach WeChat; each may be missing. */
export interface WechatAccess {
  /** Opens WeChat's share screen. Rejects when WeChat fails, and with "cancel" in the message when the member cancels. */
  shareService?: (message: WechatMessage) => Promise<void>
  /** The same through the phone's general share API. */
  shareCall?: (message: WechatMessage) => Promise<void>
  /** Opens an app by its package on Android or its link on iOS. Only a failure is reported. */
  launch?: (app: string, failed: () => void) => void
  /** whether a package is installed; only on Android */
  isInstalled?: (app: string) => boolean
  vmMomentIntentShare?: MomentIntentShare
}

/** The access of the native shell. In a browser there is only the simulation beside the local server. */
export async function wechatAccess(): Promise<WechatAccess> {
  const own = shell().wechat
  if (own || !isOnLocalhost())
    return own ?? {}
  return (await import('./simulatedWechat')).simulatedWechat()
}
