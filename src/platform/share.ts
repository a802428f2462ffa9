import { copyText } from './device'
import { saveFile } from './files'

export interface Shared {
  title?: string
  text?: string
  url?: string
  files?: File[]
}

/**
 * Opens the phone's share panel. Without one, files are saved and texts copied, for the member to pass on; the answer
 * says which, so that the page can tell. Nothing when the member cancels.
 */
export async function share({ files = [], ...rest }: Shared): Promise<'shared' | 'saved' | 'copied' | undefined> {
  const all = files.length ? { ...rest, files } : rest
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
