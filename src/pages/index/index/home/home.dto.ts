import type { FootNav } from '@/components/layout/footbar/footNav'
import type { UserSettings } from '@/core/session.dto'
import type { ForcedStep } from '@/utils/signIn/forcedStep.dto'
import type { HomeRecord } from '../conversations/conversations.dto'

/** A line of news from the operators above the conversations. */
export interface ChatlistNotice {
  enable?: boolean
  text?: string
  /** icon class */
  icon?: string
  /** "vertical", or anything else for a line that runs sideways */
  dir?: string
  /** seconds that one round takes */
  speed?: number
}

/** What the server tells a member's home page. */
export interface MainPageData extends HomeRecord {
  title: string
  mainnavs: FootNav[]
  /** key of the tab to open first */
  navkey: string
  switchs: {
    /** the member's groups are offered among the contacts */
    group?: boolean
    /** the contacts share the conversations' tab */
    mergeContact?: boolean
    /** the friends come page by page, for members who have very many */
    contactsVirtualList?: boolean
    /** 1: a button in the title bar, 2: a bar above the conversations */
    search?: number
    /** the wallet */
    credit?: boolean
    /** the AI assistant */
    botSub?: boolean
    signin?: boolean
    /** the scanner among what there is to discover */
    scan?: boolean
    /** members write moments */
    albumpost?: boolean
    advert?: boolean
    wechatQrUpload?: boolean
  }
  /** the site's own link */
  shareinfo?: { title: string, url: string, cover?: string, desc?: string }
  /** label of the account number: "ID" shows the uid, an empty one nothing */
  userid?: string
  /** 0: no member groups for sale, 1: the member has none yet, more: a higher one */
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
    wechat_qrcode?: string
    /** a provider */
    is_s?: boolean
  }
  userset?: Partial<UserSettings>
  releasedate?: number
}

/** The reply of "appmain". */
export interface MainReply extends Partial<MainPageData>, ForcedStep {
  /** unread messages, without those of muted conversations */
  noreads?: number
}
