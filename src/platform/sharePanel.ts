import { copyText } from './device'
import { fileOf, saveFile } from './files'
import { ensureUserActivation } from './userActivation'

export interface Shared {
  title?: string
  text?: string
  url?: string
  files?: File[]
  /** Shared together with a link if the panel supports both; otherwise only the link is shared. */
  picture?: File
}

/**
 * Opens the phone's share panel. Without one, files are saved and texts are copied instead; the result says which, so
 * that the page can tell the member. Undefined when the member cancels.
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

export const hasSharePanel = () => navigator.canShare !== undefined

/**
 * Shares local files through the phone's share panel, without a fallback. Rejects when the panel doesn't accept them,
 * and with "cancel" in the message when the member closes it.
 */
export async function shareFiles(paths: string[], about: { title?: string, text?: string }): Promise<void> {
  // The original error message would contain the file names.
  const files = await Promise.all(paths.map(fileOf)).catch(() => { throw new Error('The files are gone') })
  if (!navigator.canShare?.({ ...about, files }))
    throw new Error('The share panel takes no such files')
  if (!await ensureUserActivation({ title: '素材已准备好', content: '点击分享，选择要发送到的应用', confirmText: '分享' }))
    throw new Error('cancel')
  await navigator.share({ ...about, files }).catch((error: Error) => {
    throw error.name === 'AbortError' ? new Error('cancel') : error
  })
}
