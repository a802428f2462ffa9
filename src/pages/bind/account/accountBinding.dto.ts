export interface WechatUser {
  avatar: string
  nickname: string
}

interface WechatLogin {
  /** above 0 if bound */
  id: number
  userinfo: WechatUser
}

export interface WechatBindingInfo {
  title: string
  /** the member follows the site's public account on WeChat */
  hasfocus: boolean
  focustext: string
  /** level of the public account; 4 is needed for binding */
  level: number
  /** address of the QR code that leads to the public account */
  qrcode: string
  /** `fanid` is above 0 if the member's public account is bound */
  account: WechatUser & { fanid: number }
  weixin: WechatLogin
  wxapp: WechatLogin
}
