import type { ChatMessage } from '@/shared/chat'

/** A message that the member has sent, or that has arrived in the open chat. */
export interface DialogPost {
  cid: number
  type: string
  /** preview text */
  spct: string
  avatar: string
  title: string
  /** a red packet that can still be claimed */
  redpacketUnclaimed?: boolean
  raw?: Partial<ChatMessage>
  is_s?: number
  is_operator?: number
}

interface FootNavBadge {
  /** key of the tab */
  id: string
  /** a dot without a number */
  badge?: boolean
  badgeNum?: number
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A conversation was removed. `ctypeid`: its type and id */
    SRrmdialog: { type?: string, ctypeid: string }
    DialogPost: DialogPost
    /** A chat page has loaded, so the conversation is read. */
    DialogLaunch: { type: string, cid: number | string }
    /** The member has read a conversation up to a message, in this tab or another. */
    DialogRead: { type: string, cid: number, lastmid: number }
    /** A chat page has closed. */
    DialogListNeedRefresh: { cid: number | string, type: string, lastmid?: number | string }
    /** `id`: type and id of the conversation */
    HaveDraft: { id: string, isDraft: boolean }
    /** `chatId`: type and id of the conversation */
    setMuted: { chatId: string, muted: number }
    updateRemark: { uid: number | string, remark: string }
    WalletNoticeRead: { lastmid?: number | string }
    /** Friend requests have been seen; `total` is their number, 1 by default. */
    PEviewfriend: { total?: number }
    /** A request to join a group was decided. */
    groupApply: { uid: number, status?: number | string }
    setFootNavBadge: FootNavBadge
  }
}
