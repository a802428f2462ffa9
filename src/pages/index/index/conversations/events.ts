import type { ChatMessage } from '@/shared/chat'

/** The member has written a message, or has one before their eyes in the open chat. */
export interface DialogPost {
  cid: number
  type: string
  /** preview text */
  spct: string
  avatar: string
  title: string
  /** a red packet that still waits for somebody */
  redpacketUnclaimed?: boolean
  raw?: Partial<ChatMessage>
  is_s?: number
  is_operator?: number
}

interface FootNavBadge {
  /** the tab's key */
  id: string
  /** a mark without a number */
  badge?: boolean
  badgeNum?: number
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A conversation is gone. `ctypeid`: its type and id */
    SRrmdialog: { type?: string, ctypeid: string }
    DialogPost: DialogPost
    /** a chat page has finished its first load: the conversation is read */
    DialogLaunch: { type: string, cid: number | string }
    /** a chat page has closed */
    DialogListNeedRefresh: { cid: number | string, type: string, lastmid?: number | string }
    /** `id`: type and id of the conversation */
    HaveDraft: { id: string, isDraft: boolean }
    /** `chatId`: type and id of the conversation */
    setMuted: { chatId: string, muted: number }
    updateRemark: { uid: number | string, remark: string }
    WalletNoticeRead: { lastmid?: number | string }
    /** that many friend requests have been seen, one if it doesn't say */
    PEviewfriend: { total?: number }
    /** an application to join a group was decided */
    groupApply: { uid: number, status?: number | string }
    setFootNavBadge: FootNavBadge
  }
}
