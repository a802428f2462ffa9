export interface MobileBindingInfo {
  title: string
  /** binding requires a code */
  verifycode: boolean
  /** the number that is bound now */
  mobile: string
  /** the member has no login password yet and has to set one */
  needpassword: boolean
}
