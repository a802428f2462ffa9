export interface MobileBindingInfo {
  title: string
  /** Binding needs a code. */
  verifycode: boolean
  /** the number bound now */
  mobile: string
  /** The member has no login password yet and sets one here. */
  needpassword: boolean
}
