/** One entry of the grid below the composer, as the server lists it. */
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
  /** the kind of conversation that it is for, 0 for every kind */
  dialog?: number
}
