/*
 * Handles the phone's part in signing in at a computer by QR code, which takes two calls. The
 * first sends the scanned data and gets what the confirmation page needs; the second sends
 * `confirmlogin` with a hash and completes the sign-in.
 */
import type { ScanCodeResult } from '../../../src/page-member/scancode/scancode.dto'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'
import { ComputerSignIns } from '../../signIn/computerSignIns'

export const routes: Routes = {
  'member/scancode'(call) {
    const { uid } = signedIn(call)
    const { params, use } = call
    const computers = use(ComputerSignIns)
    if (text(params.confirmlogin) === 'true') {
      if (!computers.confirm(text(params.hash), uid))
        throw new Refusal('二维码已失效，请刷新后重新扫码')
      return success('登录成功')
    }
    // Without `confirmlogin` this is the first step.
    const data = computers.requestConfirmation(text(params.data), uid)
    if (!data)
      throw new Refusal('二维码已失效，请刷新后重新扫码', { redirect: '' })
    return { title: 'PC端登录', mode: 'codelogin', data } satisfies ScanCodeResult
  },
}
