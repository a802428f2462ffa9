import { CallFailed } from '@/core/callFailed'
import { toast } from '@/core/replies'
import { upload } from '@/core/uploads'
import type { UploadResult } from '@/core/uploads.dto'
import { chooseImages } from '@/platform/media'

export function pickUploadedPath(result: Partial<UploadResult> | null | undefined): string {
  const path: unknown = result?.path || result?.url
  return typeof path === 'string' ? path : ''
}

/** Lets the member choose exactly `count` pictures at once. Undefined when they cancel or choose fewer. */
export async function chooseScreenshots(count: number): Promise<string[] | undefined> {
  const chosen = await chooseImages({ count })
  if (chosen && chosen.length < count)
    toast(`请一次选择 ${count} 张截图`)
  else
    return chosen?.slice(0, count).map(({ path }) => path)
}

/**
 * Uploads pictures one after the other and gives their stored paths in the same order. Null when one has failed; the
 * member has then seen a message.
 */
export async function uploadScreenshotsSerially(files: string[]): Promise<string[] | null> {
  const chosen = files.filter(Boolean)
  const paths: string[] = []
  try {
    for (const file of chosen) {
      const path = pickUploadedPath(await upload(file))
      if (!path) {
        toast(`第 ${paths.length + 1} 张图片上传失败，请重试`)
        return null
      }
      paths.push(path)
    }
  }
  catch (error) {
    if (error instanceof CallFailed)
      return null
    throw error
  }
  return paths.length ? paths : null
}
