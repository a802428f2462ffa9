import { core } from '@/core'
import { openAlbumSettings, saveToAlbum } from '@/platform/album'
import { download, DownloadFailed } from '@/platform/files'
import { showModal } from '@/platform/ui'
import { type Forwarded, getMomentMultiImageEligibility, mediaOf } from './eligibility'
import { failureText, type ForwardOptions, reportProgress } from './reports'

/** A picture or video to save to the album. */
export interface MediaSaveItem {
  /** pictures first, then videos */
  index: number
  /** index among the items of the same type */
  typeIndex: number
  type: 'image' | 'video'
  url: string
  poster?: string
  /** empty until the file is downloaded */
  localPath: string
  status: 'pending' | 'downloaded' | 'saved' | 'failed'
  saved: boolean
  savedVia: '' | 'album' | 'moment_handoff' | 'moment_handoff_media_store'
  failureStage?: 'download' | 'save'
  message?: string
  /** the member has denied access to the album */
  permissionDenied?: boolean
}

export interface AlbumSaveSummary {
  totalCount: number
  savedCount: number
  failedCount: number
  localPaths: string[]
  localMedia: { index: number, type: 'image' | 'video', url: string, path: string, via: string }[]
  items: MediaSaveItem[]
  /** absent when there was nothing to save */
  permissionDenied?: boolean
  /** the member was sent to the phone's settings */
  settingsRequested?: boolean
}

export interface SaveOptions extends ForwardOptions {
  /** saves only the first picture */
  limitFirstImage?: boolean
  /** no toast for failures, because the caller reports them; denied access to the album is always reported */
  silentFailureToast?: boolean
}

/** Milliseconds for which other apps can read a downloaded file. */
const FILE_LIFETIME = 10 * 60_000

/** Resolves with the local path of the downloaded file. */
export async function _downloadFile(url: string): Promise<string> {
  try {
    const path = URL.createObjectURL(await download(url))
    setTimeout(() => URL.revokeObjectURL(path), FILE_LIFETIME)
    return path
  }
  catch (error) {
    const status = error instanceof DownloadFailed ? error.status : undefined
    throw new Error(status ? `下载失败，状态码：${status}` : '网络错误，图片下载失败', { cause: error })
  }
}

export const _saveImage = (path: string) => saveToAlbum(path, 'image')
export const _saveVideo = (path: string) => saveToAlbum(path, 'video')

/** In bytes; 0 when the size is unknown. */
export const _getLocalFileSize = (path: string): Promise<number> => download(path).then(({ size }) => size, () => 0)

/** Whether saving has failed because the member has denied access to the album. */
export const isAlbumRefused = (message: string) => /auth deny|authorize no response/.test(message)

export function buildSaveItems(material: Forwarded, { limitFirstImage }: SaveOptions = {}): MediaSaveItem[] {
  const { images, videos } = mediaOf(material)
  const blank = { localPath: '', status: 'pending', saved: false, savedVia: '' } as const
  const pictures = (limitFirstImage ? images.slice(0, 1) : images)
    .map(({ url }, index): MediaSaveItem => ({ index, typeIndex: index, type: 'image', url, ...blank }))
  return [
    ...pictures,
    ...videos.map(({ url, poster = '' }, index): MediaSaveItem => ({ index: pictures.length + index, typeIndex: index, type: 'video', url, poster, ...blank })),
  ]
}

const downloadSaveItems = (items: MediaSaveItem[]) => Promise.all(items.map(async (item): Promise<MediaSaveItem> => {
  try {
    return { ...item, localPath: await _downloadFile(item.url), status: 'downloaded' }
  }
  catch (error) {
    return { ...item, status: 'failed', failureStage: 'download', message: failureText(error), permissionDenied: false }
  }
}))

export async function saveItemToAlbum(item: MediaSaveItem) {
  if (item.status !== 'downloaded')
    return
  try {
    await (item.type === 'image' ? _saveImage : _saveVideo)(item.localPath)
    Object.assign(item, { saved: true, savedVia: 'album', status: 'saved' })
  }
  catch (error) {
    const message = failureText(error) || (item.type === 'image' ? '图片保存失败' : '视频保存失败')
    Object.assign(item, { status: 'failed', failureStage: 'save', message, permissionDenied: isAlbumRefused(message) })
  }
}

export function summarizeSaveItems(items: MediaSaveItem[] = []): AlbumSaveSummary {
  const saved = items.filter(({ saved, localPath }) => saved && localPath)
  return {
    totalCount: items.length,
    savedCount: saved.length,
    failedCount: items.filter(item => !item.saved).length,
    localPaths: saved.map(({ localPath }) => localPath),
    localMedia: saved.map(({ index, type, url, localPath, savedVia }) => ({ index, type, url, path: localPath, via: savedVia || 'album' })),
    items,
  }
}

async function promptAlbumPermission() {
  const { confirmed } = await showModal({ title: '权限提示', content: '相册权限被拒绝，请在设置中开启后重试', confirmText: '去设置', showCancel: false })
  if (confirmed && !await openAlbumSettings())
    core.toast('请在手机设置中开启相册权限')
  return { permissionDenied: true, settingsRequested: confirmed }
}

export async function reportSaveFailures(items: MediaSaveItem[], { silentFailureToast }: SaveOptions) {
  const failed = items.filter(({ saved }) => !saved)
  if (failed.some(({ permissionDenied }) => permissionDenied))
    return promptAlbumPermission()
  const saved = items.length - failed.length
  if (failed.length && !silentFailureToast)
    core.toast(saved ? `部分素材保存失败（已保存${saved}，失败${failed.length}）` : '保存失败')
  return { permissionDenied: false, settingsRequested: false }
}

/** Saves one item after the other, because phones don't support parallel access to the album. */
async function saveSequentially(items: MediaSaveItem[], all: MediaSaveItem[], options: SaveOptions) {
  for (const [index, item] of items.entries()) {
    await saveItemToAlbum(item)
    reportProgress(options, index + 1, all.length, summarizeSaveItems(all))
  }
}

/** Saves the pictures and videos of a material to the album, and continues after failures. */
export async function saveMediaToAlbum(material: Forwarded, options: SaveOptions = {}): Promise<AlbumSaveSummary> {
  const pending = buildSaveItems(material, options)
  reportProgress(options, 0, pending.length, summarizeSaveItems(pending))
  if (!pending.length)
    return summarizeSaveItems()
  const items = await downloadSaveItems(pending)
  await saveSequentially(items, items, options)
  const failureReport = await reportSaveFailures(items, options)
  return { ...summarizeSaveItems(items), ...failureReport }
}

/**
 * Downloads all pictures and saves them to the album, except the first one, which is passed to the moments composer.
 */
export async function prepareMomentMultiImages(material: Forwarded, options: SaveOptions = {}) {
  const gate = getMomentMultiImageEligibility(material, 'moments')
  if (!gate.ok)
    return { ...summarizeSaveItems(), ok: false, reason: gate.reason, firstReady: false, remainingReady: false }
  const pending = buildSaveItems(material)
  reportProgress(options, 0, pending.length, summarizeSaveItems(pending))
  const items = await downloadSaveItems(pending)
  const others = items.slice(1)
  await saveSequentially(others, items, options)
  return {
    ok: true,
    items,
    firstReady: items[0]?.status === 'downloaded',
    remainingReady: others.every(({ saved }) => saved),
    completedCount: others.length,
    totalCount: items.length,
  }
}
