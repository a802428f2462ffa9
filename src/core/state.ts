import { shallowReactive } from 'vue'
import { siteConfig } from '@/siteConfig'
import { builtInTexts } from './builtInTexts'
import type { StyleConfig, SystemConfig } from './configuration.dto'
import type { SessionUser, UserSettings } from './session.dto'

export interface ClientSettings {
  textSize?: string
  groupNameColor?: string
}

interface ClientInfo {
  screenHeight: number
  screenWidth: number
  windowWidth: number
  windowHeight: number
  statusBarHeight: number
  windowTop: number
  /** height of the app's own navigation bar, status bar included */
  CustomBar: number
}

/** A tapped push message: see `resolvePushTarget` for what decides its target. */
export interface PushPayload {
  redirect?: string
  param?: Record<string, unknown> | string
  pagePath?: string
  mode?: string
  cid?: number | string
}

export const defaultSystem: SystemConfig = {
  name: 'Velmora',
  logo: '../../static/logo.jpg',
  iosProductPaymentDisabled: false,
  siteroot: '',
  socket: { type: 'local', server: '' },
  splash: '',
  splashTimeout: 0,
  client: { upgrade: false, version: '', upgradeurl: '' },
  agreement: '',
  privacy: '',
  defaultimg: '',
  outershare: true,
  releasedate: 0,
  groupswitch: false,
  creditswitch: false,
  runshow: {
    type: 'splash',
    data: [],
    tabbar: [],
    button: { text: '立即体验', url: 'auth/index', style: 'round bg-limegreen' },
  },
  auditmode: { status: false },
}

/** Creates the initial state. Nested records are replaced as a whole, never changed in place. */
export function initialState() {
  return {
    version: siteConfig.version as string,
    /** referrer uid of the launch */
    agentid: 0,
    appid: '',
    apitoken: '',
    platform: 'app',
    /** a loading mask of a call is up */
    loading: false,
    appshowing: true,
    /** a configuration has been applied */
    inited: false,
    /** a configuration reply has arrived from the server */
    connected: false,
    /** seconds of the last online report of the socket */
    onlineTime: 0,
    networkState: true,
    debug: false,
    inwechat: false,
    pendingAutoWxLogin: false,
    jweixin: null,
    device: 'android',
    Client: { screenHeight: 0, screenWidth: 0, windowWidth: 0, windowHeight: 0, statusBarHeight: 0, windowTop: 0, CustomBar: 74 } as ClientInfo,
    clientSet: {} as ClientSettings,
    system: structuredClone(defaultSystem),
    style: { navbg: 'bg-gray', footbg: 'bg-gray', actcolor: 'limegreen', link: '#0081ff', chatbg: '#96d9dc', active: '#04be02' } as StyleConfig,
    /** Texts by key. The installation may replace the whole record, so read them through `siteText`, which has fallbacks. */
    langs: { ...builtInTexts } as Record<string, string>,
    userinfo: { uid: 0, groupid: 0, avatar: '../../static/logo.jpg', token: '' } as SessionUser,
    userFriendUids: [] as number[],
    socketisalive: false,
    socketretry: 0,
    userset: {
      remind_voice: 1,
      remind_vibrate: 1,
      post_center: 0,
      talk_private: 1,
      validation_apply: 0,
      allow_search: 1,
      album_open: 1,
      language: 'zh',
      recommend: true,
      teenager: 0,
      auto_join_group: 0,
    } as UserSettings,
    pendingPushPayload: undefined as PushPayload | undefined,
    pendingWxArticleUrl: '',
  }
}

export type CoreState = ReturnType<typeof initialState>

/**
 * The state of the core. The core's own files import this record; pages use `core` from "@/core", which is the same
 * object with the operations added.
 */
export const state: CoreState = shallowReactive(initialState())
