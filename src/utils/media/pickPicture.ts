import { core } from '@/core'
import type { UploadResult } from '@/core/uploads.dto'
import { chooseImages } from '@/platform/media'

/**
 * Lets the member choose a picture and stores it; nothing when they cancel or `accepts` turns it down. `resfrom` tells
 * the server what it is for.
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
