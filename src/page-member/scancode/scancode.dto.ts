/** The reply of "member/scancode". */
export interface ScanCodeResult {
  title: string
  /** "codelogin": a sign-in on a computer that waits for the member's word */
  mode: string
  /** what a confirmation sends back */
  data: string
}
