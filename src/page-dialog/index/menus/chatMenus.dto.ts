/** A button above the editor of a group's conversation. */
export interface ShortcutMenuItem {
  id: string | number
  name: string
  /** a page or a web address; untrusted, because managers can enter it */
  url: string
  icon: string
  color: string
  /** name of an action on the conversation's page, used instead of `url` */
  action?: string
  /** 1: shown */
  status?: number
}
