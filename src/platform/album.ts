import { download, nameIn, saveFile } from './files'
import { shell } from './shell'

/** The phone's photo album, provided by a native shell. */
export interface PhoneAlbum {
  /** Rejects with "auth deny" in the message when the member doesn't let the app in. */
  save: (path: string, kind: 'image' | 'video') => Promise<void>
  /** the app's own page in the phone's settings */
  openSettings?: () => Promise<void>
}

/** Saves a local file to the album. A browser downloads it instead. */
export async function saveToAlbum(path: string, kind: 'image' | 'video', name?: string): Promise<void> {
  await (shell().album?.save(path, kind) ?? saveFile(path, name))
}

/** Saves a picture to the album, also from an address. Rejects with `DownloadFailed` when it can't be fetched. */
export async function saveImage(picture: Blob | string, name?: string): Promise<void> {
  const isAddress = typeof picture === 'string'
  const path = URL.createObjectURL(isAddress ? await download(picture) : picture)
  try {
    await saveToAlbum(path, 'image', name || (isAddress ? nameIn(picture) : ''))
  }
  finally {
    URL.revokeObjectURL(path)
  }
}

/** A message that says "已保存到相册", corrected for a browser, which has only downloaded the file. */
export const savedMessage = (message: string): string => shell().album ? message : message.replace(/已保存[到至]相册/, '已下载')

/** Opens the settings where the member can grant access to the album; false when the phone can't open them. */
export async function openAlbumSettings(): Promise<boolean> {
  const open = shell().album?.openSettings
  return open ? open().then(() => true, () => false) : false
}
