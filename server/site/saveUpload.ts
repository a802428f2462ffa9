import { join } from 'node:path'
import { pictureSize } from '../base/pictures'
import { uploads } from '../data/uploads'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { ReceivedFile } from './forms'
import { storeUpload } from './uploads'

/** Stores the uploaded file with its width and height. A video gets those of its poster, which is uploaded before. */
export async function saveUpload({ params, member, data }: Call, kind: string) {
  if (!(params.file instanceof ReceivedFile))
    throw new Refusal('请选择要上传的文件')
  const path = await storeUpload(data.uploads, params.file, kind)
  const picture = kind === 'video' ? data.find(uploads, { path: text(params.poster), uid: member?.uid ?? 0 }) : undefined
  const { width, height } = picture ?? (kind === 'image' ? await pictureSize(join(data.uploads, path)) : undefined) ?? { width: 0, height: 0 }
  return data.whenFree(() => data.add(uploads, { path, uid: member?.uid ?? 0, width, height, poster: picture?.path }))
}
