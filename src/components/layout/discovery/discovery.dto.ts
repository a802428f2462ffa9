/** One row of the discover menu, as the server sends it. */
export interface DiscoveryNavItem {
  name: string
  /** a page of the app, or a link */
  url: string
  /** style classes: one for the icon, and "text-…" for its colour */
  icon?: string
  /** address of a picture in place of the icon */
  image?: string
  /** style classes of the row */
  extra?: string
}
