/** The reply of "member/scancode". */
export interface ScanCodeResult {
  title: string
  /** "codelogin": a sign-in on a computer that the member has to confirm */
  mode: string
  /** sent back with the confirmation */
  data: string
}
