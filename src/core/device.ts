import { copyText, openBrowser } from '@/platform/device'
import { emit } from '@/platform/events'
import { currentPosition, openLocation } from '@/platform/location'
import { geocode, setMapService } from '@/platform/mapService'
import { openPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { hideMask, showModal } from '@/platform/ui'
import { siteConfig } from '@/siteConfig'
import { showShortMessage } from './shortMessage'
import { LOCATION_KEY } from './storageKeys'

export { chooseLocation } from '@/platform/location'

/** A position in GCJ-02. */
export interface LocationFix {
  lat: number
  lng: number
  /** milliseconds */
  expireAt: number
}

declare module '@/platform/events' {
  interface AppEvents {
    getLocation: LocationFix
  }
}

const LOCATION_LIFETIME = 2 * 60 * 60 * 1000

/** False when the text could not be copied. The member sees a message either way. */
export async function copy(text = '', doneText = '已复制到剪切板', failedText = '复制失败'): Promise<boolean> {
  if (!text) {
    showShortMessage('复制的内容为空')
    return false
  }
  const isCopied = await copied(text)
  if (isCopied)
    showShortMessage(doneText, 'success')
  else
    showShortMessage(failedText)
  return isCopied
}

async function copied(text: string) {
  try {
    await copyText(text)
    return true
  }
  catch (error) {
    console.error('Copying failed:', error)
    return false
  }
}

/** The member's position, at most two hours old; nothing when the phone gives none. */
export async function getpos(): Promise<LocationFix | undefined> {
  const fix = storedFix() ?? await freshFix()
  if (fix)
    emit('getLocation', fix)
  return fix
}

function storedFix() {
  const fix = storage.get<LocationFix>(LOCATION_KEY)
  return fix && fix.expireAt > Date.now() ? fix : undefined
}

async function freshFix() {
  try {
    const { lat, lng } = await currentPosition()
    const fix: LocationFix = { lat, lng, expireAt: Date.now() + LOCATION_LIFETIME }
    storage.set(LOCATION_KEY, fix)
    return fix
  }
  catch (error) {
    console.warn('No position:', error)
    hideMask()
  }
}

setMapService({ host: siteConfig.mapHost, key: siteConfig.qqMapKey })

/** Province, city and district of a position. */
export async function reverseGeocode(lng: number, lat: number): Promise<[string, string, string]> {
  const { ad_info = {} } = await geocode({ lat, lng }).catch((error: unknown) => {
    throw new Error(`逆地理编码失败: ${error instanceof Error ? error.message : ''}`, { cause: error })
  })
  const { province = '', city = '', district = '' } = ad_info
  return [province, city || province, district]
}

export function navitoLocation(lat: number | string, lng: number | string, place: { name?: string, address?: string } = {}) {
  const latitude = Number.parseFloat(String(lat))
  const longitude = Number.parseFloat(String(lng))
  if (Number.isFinite(latitude) && Number.isFinite(longitude))
    openLocation({ ...place, latitude, longitude, scale: 15 })
}

/** Opens the customer-service link of the site. */
export async function openKefuUrl(url?: string) {
  if (!url)
    showShortMessage('客服链接暂未配置，请联系平台管理员')
  else if (!openBrowser(url))
    showShortMessage(await copied(url) ? '客服链接已复制，请到浏览器或微信中打开' : '复制失败，请手动联系客服')
}

/** Opens a shared article directly, without the site's wrapper page and the member's token. */
export async function openWechatArticle(url?: string) {
  // The address comes from a chat, and the web page loads addresses with `raw` unchecked.
  if (!url || !/^https?:\/\//i.test(url)) {
    showShortMessage('文章链接无效')
    return
  }
  try {
    await openPage('/pages/web/index', 'push', { url: encodeURIComponent(url), raw: 1 })
  }
  catch {
    if (!openBrowser(url))
      await copyArticleLink(url)
  }
}

async function copyArticleLink(url: string) {
  if (await copied(url))
    await showModal({ title: '链接已复制', content: '请在微信中粘贴打开该公众号文章', showCancel: false })
  else
    showShortMessage('复制失败，请手动复制链接到微信打开')
}
