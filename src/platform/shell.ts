import type { AdvertService } from './adverts'
import type { PhoneAlbum } from './album'
import type { AndroidNotifications } from './androidNotifications'
import type { SharingService } from './appSharing'
import type { ContactCard } from './contactCard'
import type { FaceDetectModule } from './faceDetection'
import type { PaymentService } from './payments'
import type { ProviderService } from './signInProviders'
import type { WechatAccess } from './wechat'

/**
 * The interface that a native shell around the app provides in `window.orvaneShell`. All parts are optional, and a
 * browser has none.
 */
export interface Shell {
  'AP-FaceDetectModule'?: FaceDetectModule
  adverts?: AdvertService
  album?: PhoneAlbum
  androidNotifications?: AndroidNotifications
  /** Asks WeChat to show the card; the reason "wechat_not_found" says that the phone has no WeChat. */
  openWechatContactCard?: (card: ContactCard) => { ok: boolean, reason?: string }
  payments?: PaymentService
  providers?: ProviderService
  /** the id of this phone for the push service */
  pushClientId?: () => unknown
  sharing?: SharingService
  wechat?: WechatAccess
}

export const shell = (): Shell => (window as { orvaneShell?: Shell }).orvaneShell ?? {}
