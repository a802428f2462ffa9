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

interface Handed {
  ok: boolean
  /** why not; "user_cancel" when the member changed their mind */
  reason?: string
  message?: string
}

/** The answers come at once from the plugin itself, later from its stand-in. */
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

/** The app's own plugin on Android: hands local files and texts to WeChat. */
export interface MomentIntentShare {
  /** `mediaStoreInserted`: the picture is in the album now, whatever became of the rest */
  shareSingleImageToMoments: (options: ShareSingleImageToMomentsOptions) => Answer<Handed & { mediaStoreInserted?: boolean }>
  shareTextToMoments: (options: ShareTextToMomentsOptions) => Answer<Handed>
  /** `uriSource` tells how the other app gets at the file */
  shareVideoToWeChatSession: (options: ShareVideoToWeChatOptions) => Answer<Handed & { uriSource?: string }>
  shareVideoWithSystemChooser: (options: ShareVideoToWeChatOptions) => Answer<Handed & { uriSource?: string }>
}

/** What a phone app has to reach WeChat with; each part may be missing. */
export interface WechatAccess {
  /** Opens WeChat's own share screen. Rejects when WeChat refuses, with "cancel" in the message when the member does. */
  shareService?: (message: WechatMessage) => Promise<void>
  /** The same by the phone's general share call. */
  shareCall?: (message: WechatMessage) => Promise<void>
  /** Opens an app by its package on Android, by its link on iOS; only a failure is heard of. */
  launch?: (app: string, failed: () => void) => void
  /** of a package on Android */
  isInstalled?: (app: string) => boolean
  vmMomentIntentShare?: MomentIntentShare
}

/** A native shell brings it along; a browser has none of it, unless the local server stands in. */
export async function wechatAccess(): Promise<WechatAccess> {
  const own = shell().wechat
  if (own || !isOnLocalhost())
    return own ?? {}
  return (await import('./simulatedWechat')).simulatedWechat()
}
