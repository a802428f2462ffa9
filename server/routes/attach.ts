import type { UploadResult } from '../../src/core/uploads.dto'
import type { Call, Routes } from '../routing'
import { join } from 'node:path'
import { attachmentUrl } from '../base/addresses'
import { pictureSize } from '../base/pictures'
import { uploads } from '../data/uploads'
import { Refusal, success, text } from '../routing'
import { ReceivedFile } from '../site/forms'
import { storeUpload } from '../site/uploads'

/** Keeps the file of a call, with its size; that of a video is told by the picture that was uploaded for it. */
export async function takeUpload({ params, member, data }: Call, kind: string) {
  if (!(params.file instanceof ReceivedFile))
    throw new Refusal('请选择要上传的文件')
  const path = await storeUpload(data.uploads, params.file, kind)
  const picture = kind === 'video' ? data.find(uploads, { path: text(params.poster), uid: member?.uid ?? 0 }) : undefined
  const { width, height } = picture ?? (kind === 'image' ? await pictureSize(join(data.uploads, path)) : undefined) ?? { width: 0, height: 0 }
  return data.whenFree(() => data.add(uploads, { path, uid: member?.uid ?? 0, width, height, poster: picture?.path }))
}

export const routes: Routes = {
  async 'attach/upload'(call) {
    const kind = text(call.params.type) || 'image'
    // Somebody who registers sends a portrait before there is a member.
    if (!call.member && (kind !== 'image' || call.params.resfrom !== 'member-avatar'))
      throw new Refusal('请先登录', { redirect: 'login' })
    const { id, path } = await takeUpload(call, kind)
    return success({ path, url: attachmentUrl(path), ...(kind === 'video' && { vid: id }) } satisfies UploadResult)
  },
}
