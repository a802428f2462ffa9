export interface WechatUser {
  avatar: string
  nickname: string
}

interface WechatLogin {
  /** above 0 when bound */
  id: number
  userinfo: WechatUser
}

export interface WechatBindingInfo {
  title: string
  /** The member follows the site's public account. */
  hasfocus: boolean
  focustext: string
  /** of the public account; 4 offers its panel */
  level: number
  /** address of the picture that leads to the public account */
  qrcode: string
  /** `fanid` is not 0 once the member is known there */
  account: WechatUser & { fanid: number }
  weixin: WechatLogin
  wxapp: WechatLogin
}
