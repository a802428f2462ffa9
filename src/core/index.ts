import { initsocket } from '@/qamsocket/connection'
import { desensitize } from '@/shared/desensitize'
import { gmTime } from '@/shared/timeText'
import { isJsonString } from '@/shared/values'
import { encodeurl, serveUrl, staticUrl, url, urlParams } from './addresses'
import { cacheKey, cacheread, cachereadsync, cacheremove, cacheset, cachesetsync } from './cache'
import { cacheclear } from './cacheClear'
import { cachecloud } from './cachecloud'
import { handleMiniProgramCodePayload, scanResult } from './codeHandling'
import { parseMiniProgramScene } from './codes/scene'
import { checkUpgrade, init, initpage, initsys } from './configuration'
import { isValidSystemSession } from './configurationApply'
import {
  chooseLocation,
  copy,
  getpos,
  navitoLocation,
  openKefuUrl,
  openWechatArticle,
  reverseGeocode,
} from './device'
import { confirmFontSizePreference, isFontSizeMigrating } from './fontSize'
import { initFriends, invalidateFriendRequest } from './friends'
import { checkGroupMaterialOpen } from './groupMaterial'
import {
  mergeLoginAuthNav,
  presentAccountBanPopup,
  presentLoginConfirmModal,
  registerAccountBanPopup,
  registerLoginConfirmModal,
  resolveAuthNav,
} from './loginPrompt'
import * as memberCard from './memberCard'
import { back, navito, navitoWxapp, page, scan } from './navigation'
import { openPeerLink } from './peerLink'
import { pendingConversationContext, recordPendingConversation } from './pendingConversations'
import { guardIosProductPayment, isIosAppProductPaymentDisabled } from './purchaseGate'
import { confirm, isServerReply, isSuccess, report, toast } from './replies'
import { ask, get, post, request, serve } from './requests'
import { handleSessionInvalidated, inituser, login, logout } from './session'
import { initshare } from './shareInfo'
import { state } from './state'
import { restoreSystemStorage } from './storageWipe'
import { upload } from './uploads'
import { viewImage } from './viewImage'

/** The one service object of the app: what it knows, and what every page may do with it. */
export const core = Object.assign(state, {
  // server calls and their replies
  ask,
  get,
  post,
  request,
  serve,
  upload,
  report,
  toast,
  confirm,
  isServerReply,
  isSuccess,

  // addresses and texts
  url,
  serveUrl,
  static: staticUrl,
  encodeurl,
  urlParams,
  initshare,
  isJsonString,
  desensitize,
  gmTime,

  // the phone's storage
  cachecloud,
  cacheKey,
  cacheread,
  cachereadsync,
  cacheremove,
  cacheset,
  cachesetsync,

  // configuration
  init,
  initpage,
  initsys,
  checkUpgrade,
  isValidSystemSession,
  restoreSystemStorage,
  cacheclear,
  checkGroupMaterialOpen,
  confirmFontSizePreference,
  isFontSizeMigrating,

  // the member
  login,
  logout,
  inituser,
  initsocket,
  handleSessionInvalidated,
  initFriends,
  invalidateFriendRequest,
  pendingConversationContext,
  recordPendingConversation,
  presentLoginConfirmModal,
  registerLoginConfirmModal,
  mergeLoginAuthNav,
  resolveAuthNav,
  presentAccountBanPopup,
  registerAccountBanPopup,

  // navigation
  page,
  navito,
  navitoWxapp,
  openPeerLink,
  back,
  scan,

  // codes
  handleMiniProgramCodePayload,
  scanResult,
  parseMiniProgramScene,
  ...memberCard,

  // the phone
  viewImage,
  copy,
  getpos,
  reverseGeocode,
  chooseLocation,
  navitoLocation,
  openKefuUrl,
  openWechatArticle,
  guardIosProductPayment,
  isIosAppProductPaymentDisabled,
})
