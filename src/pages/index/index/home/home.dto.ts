import type { FootNav } from '@/components/layout/footbar/footNav'
import type { UserSettings } from '@/core/session.dto'
import type { ForcedStep } from '@/utils/signIn/forcedStep.dto'
import type { HomeRecord } from '../conversations/conversations.dto'

/** A notice of the operators above the conversations. */
export interface ChatlistNotice {
  enable?: boolean
  text?: string
  /** icon class */
  icon?: string
  /** "vertical", or anything else for a horizontal ticker */
  dir?: string
  /** seconds for one round */
  speed?: number
}

/** The main data of a member's home page. */
export interface MainPageData extends HomeRecord {
  title: string
  mainnavs: FootNav[]
  /** key of the tab to open first */
  navkey: string
  switchs: {
    /** the contacts link to the member's groups */
    group?: boolean
    /** conversations and contacts share a tab */
    mergeContact?: boolean
    /** contacts are loaded in parts, for members with very many friends */
    contactsVirtualList?: boolean
    /** 1: a button in the title bar, 2: a bar above the conversations */
    search?: number
    /** the wallet */
    credit?: boolean
    /** the AI assistant */
    botSub?: boolean
    signin?: boolean
    /** the scanner is part of the discover menu */
    scan?: boolean
    /** members may publish moments */
    albumpost?: boolean
    advert?: boolean
    wechatQrUpload?: boolean
  }
  /** link to the site for sharing */
  shareinfo?: { title: string, url: string, cover?: string, desc?: string }
  /** label of the account number: "ID" shows the uid, an empty label hides the number */
  userid?: string | null
  /** 0: no membership for sale, 1: the member has none yet, above 1: a higher one is available */
  upgradevip?: number
  chatlistNotice?: ChatlistNotice | null
  userinfo?: {
    uid?: number
    nickname?: string
    avatar?: string
    /** the account number */
    userid?: string
    groupid?: number
    grouptitle?: string
    /** the WeChat id */
    msn?: string
    wechat_qrcode?: string
    /** the member is a service provider */
    is_s?: boolean
  }
  userset?: Partial<UserSettings>
  releasedate?: number
}

/** The reply of "appmain". */
export interface MainReply extends Partial<MainPageData>, ForcedStep {
  /** number of unread messages, without muted conversations */
  noreads?: number
}
