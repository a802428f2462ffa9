import { emit, off, on } from '@/platform/events'
import { storage } from '@/platform/storage'

/** The member has a new WeChat QR code. */
export interface WechatQrNotice {
  url: string
  /** ms */
  ts: number
}

declare module '@/platform/events' {
  interface AppEvents {
    'wechat-qrcode-updated': WechatQrNotice
  }
}

export const WECHAT_QR_EVENT = 'wechat-qrcode-updated'
export const STORAGE_KEY = 'userinfo_wechat_qrcode'

const isAddress = (url: unknown): url is string => typeof url === 'string' && url !== ''

/** Stores the new QR code and informs all pages that show it. */
export function emitQrUpdated(url: unknown): void {
  if (!isAddress(url))
    return
  try {
    storage.set(STORAGE_KEY, url)
  }
  catch (error) {
    console.warn('The WeChat QR code was not stored:', error)
  }
  emit(WECHAT_QR_EVENT, { url, ts: Date.now() })
}

/** Returns a function that removes this handler. */
export function onQrUpdated(handler: unknown): () => void {
  if (typeof handler !== 'function')
    return () => {}
  const listener = handler as (notice: WechatQrNotice) => void
  on(WECHAT_QR_EVENT, listener)
  return () => off(WECHAT_QR_EVENT, listener)
}

export function readQrFromStorage(): string {
  const url = storage.get<unknown>(STORAGE_KEY)
  return isAddress(url) ? url : ''
}

export default { WECHAT_QR_EVENT, STORAGE_KEY, emitQrUpdated, onQrUpdated, readQrFromStorage }
