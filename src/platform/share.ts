import { copyText } from './device'
import { saveFile } from './files'

export interface Shared {
  title?: string
  text?: string
  url?: string
  files?: File[]
  /** Goes with a link where the panel takes both; a link is never held back for it. */
  picture?: File
}

/**
 * Opens the phone's share panel. Without one, files are saved and texts copied, for the member to pass on; the answer
 * says which, so that the page can tell. Nothing when the member cancels.
 */
export async function share({ files = [], picture, ...rest }: Shared): Promise<'shared' | 'saved' | 'copied' | undefined> {
  const whole = files.length ? { ...rest, files } : rest
  const all = picture && navigator.canShare?.({ ...rest, files: [picture] }) ? { ...rest, files: [picture] } : whole
  if (navigator.canShare?.(all)) {
    try {
      await navigator.share(all)
      return 'shared'
    }
    catch (error) {
      if ((error as Error).name === 'AbortError')
        return undefined
    }
  }
  for (const file of files)
    await saveFile(file, file.name)
  if (files.length)
    return 'saved'
  await copyText([rest.text ?? rest.title, rest.url].filter(Boolean).join('\n'))
  return 'copied'
}
