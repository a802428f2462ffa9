import type { SessionUser, UserSettings } from './session.dto'

export interface SocketOptions {
  /** "local", "tim" or, for the event-based protocol, anything else */
  type: string
  server: string
}

export interface NavRow {
  key: string
  name: string
  icon?: string
  acticon?: string
  url?: string
  [field: string]: unknown
}

/** A banner above the real-name page. */
export interface AuthNotice {
  enable?: boolean
  text?: string
  /** "vertical", else horizontal */
  dir?: string
  /** seconds of one pass */
  speed?: number
  /** an icon name */
  icon?: string
}

export interface SystemConfig {
  name: string
  logo: string
  /** "on" and "yes" count as true too */
  iosProductPaymentDisabled: boolean | number | string
  siteroot: string
  socket: SocketOptions
  splash: string
  /** milliseconds, 0 for none */
  splashTimeout: number
  client: { upgrade: boolean, version: string, upgradeurl: string }
  agreement: string
  privacy: string
  defaultimg: string
  outershare: boolean
  releasedate: number
  groupswitch: boolean
  creditswitch: boolean
  runshow: {
    type: string
    /** the addresses of its pictures, or of its video */
    data: string[]
    tabbar: NavRow[]
    button: { text: string, url: string, style: string }
  }
  auditmode: { status: boolean, login?: string }
  closesystem?: boolean
  closetext?: string
  inwechat?: boolean
  locationByWeb?: boolean
  mpsRecordNo?: string
  authNotice?: AuthNotice
}

export interface StyleConfig {
  navbg?: string
  footbg?: string
  actcolor?: string
  link?: string
  chatbg?: string
  active?: string
  textSize?: string
  groupNameColor?: string
  actrgb?: string
}

/** The reply of "appconfig", and the record that the configuration cache keeps. */
export interface AppConfigReply {
  system: Omit<SystemConfig, 'auditmode'> & {
    /** some servers send only `false` or null when it is off */
    auditmode: SystemConfig['auditmode'] | false | null
  }
  style: StyleConfig
  langs?: Record<string, string>
  member: SessionUser
  userset?: UserSettings
  [field: string]: unknown
}

/** A record whose fields a server may omit, also in nested records. The app has defaults for them. */
export type Sparse<T> = T extends readonly unknown[] ? T : T extends object ? { [Name in keyof T]?: Sparse<T[Name]> } : T
