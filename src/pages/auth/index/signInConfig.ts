/*
 * Fills the page's state until the server's configuration arrives; the state spreads it, so
 * `regMethods` and `formFields` are shared between copies.
 */
import type { SignInConfig } from './auth.dto'

export const defaultConfig: Readonly<SignInConfig> = {
  title: '登录',
  register: false,
  verifycode: false,
  overseaCode: false,
  registermethod: '手机号/邮箱',
  regMethods: { email: '邮箱', mobile: '手机号', account: '用户名' },
  accountname: '',
  authkey: '',
  agreement: '',
  privacy: '',
  quicklogin: false,
  forceLocation: false,
  invitaCode: 0,
  formFields: [],
}
