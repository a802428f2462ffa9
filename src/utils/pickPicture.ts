import { core } from '@/core'
import type { UploadResult } from '@/core/record'
import { chooseImages } from '@/platform/media'

/** Lets the member choose a picture and stores it; nothing when they cancel. `resfrom` tells the server what it is for. */
export async function pickPicture(resfrom: string): Promise<UploadResult | undefined> {
  const [picture] = await chooseImages({ compressed: true }) ?? []
  if (!picture)
    return
  URL.revokeObjectURL(picture.path)
  return core.upload(picture.file, { fields: { resfrom } })
}
