import { download, nameIn, saveFile } from './files'
import { shell } from './shell'

/** The phone's album, which a native shell reaches. */
export interface PhoneAlbum {
  /** Rejects with "auth deny" in the message when the member doesn't let the app in. */
  save: (path: string, kind: 'image' | 'video') => Promise<void>
  /** the app's own page in the phone's settings */
  openSettings?: () => Promise<void>
}

/** Puts a local file into the album; a browser has only its downloads for that. */
export async function saveToAlbum(path: string, kind: 'image' | 'video', name?: string): Promise<void> {
  await (shell().album?.save(path, kind) ?? saveFile(path, name))
}

/** Puts a picture into the album, also from elsewhere; rejects with `DownloadFailed` when it can't be fetched. */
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

/** Where the member can let the app into the album; false when the phone doesn't open it. */
export async function openAlbumSettings(): Promise<boolean> {
  const open = shell().album?.openSettings
  return open ? open().then(() => true, () => false) : false
}
