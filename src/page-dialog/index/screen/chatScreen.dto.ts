/** One entry of the tool grid below the composer. */
export interface ToolRow {
  name: string
  /** a page, or an action of this page such as "choose/image" */
  url: string
  /** an icon's class */
  icon?: string
  /** a picture in place of the icon */
  image?: string
  /** classes of the icon's box */
  extra?: string
  /** only for conversations with this `dialogId`, 0 for all */
  dialog?: number
}
