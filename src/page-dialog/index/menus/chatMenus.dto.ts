/** A button above the editor of a group's conversation. */
export interface ShortcutMenuItem {
  id: string | number
  name: string
  /** a page or a web address; a manager may have written it */
  url: string
  icon: string
  color: string
  /** what the conversation itself does, in place of an address */
  action?: string
  /** 1: shown */
  status?: number
}
