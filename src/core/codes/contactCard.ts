import { plainText } from './codeText'

export interface ContactCardPayload {
  /** the decoded text of the code */
  payload: string
  /** empty for web links, which don't name it */
  profileId: string
  source: 'profile_scheme' | 'u_wechat' | 'weixin_q' | 'weixin_r'
  raw: string
}

/** WeChat's public hosts of personal-card short links and of QR links. */
const shortLinkHost = 'u.wechat.com'
const qrLinkHost = 'weixin.qq.com'

export function parseWechatContactCardPayload(text: unknown): ContactCardPayload | null {
  const raw = plainText(text)
  const [, profile] = /^weixin:\/\/contacts\/profile\/([^?#\s]+)/i.exec(raw) ?? []
  if (profile) {
    const profileId = plainText(profile)
    return profileId ? { payload: raw, profileId, source: 'profile_scheme', raw } : null
  }
  const source = webCardSource(plainText(raw).replaceAll('\\', '/'))
  return source ? { payload: raw, profileId: '', source, raw } : null
}

function webCardSource(address: string): ContactCardPayload['source'] | undefined {
  const [, host = '', path = ''] = /^https?:\/\/([^/?#]*)([^?#]*)/i.exec(address.toLowerCase()) ?? []
  if (host === shortLinkHost)
    return 'u_wechat'
  const [, kind] = /^\/([qr])(?:\/|$)/.exec(path) ?? []
  return host === qrLinkHost && kind ? `weixin_${kind as 'q' | 'r'}` : undefined
}
