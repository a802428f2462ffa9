import { core } from '@/core'
import type { UploadResult } from '@/core/uploads.dto'
import { chooseImages } from '@/platform/media'

/**
 * Lets the member choose a picture and uploads it. Undefined when they cancel or `accepts` returns false. `resfrom`
 * tells the server the purpose of the picture.
 */
export async function pickPicture(resfrom: string, accepts?: (picture: File) => Promise<boolean>): Promise<UploadResult | undefined> {
  const [picture] = await chooseImages({ compressed: true }) ?? []
  if (!picture)
    return
  URL.revokeObjectURL(picture.path)
  if (accepts && !await accepts(picture.file))
    return
  return core.upload(picture.file, { fields: { resfrom } })
}
