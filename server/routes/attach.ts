/*
 * Stores an uploaded file and answers with its path and full address. A video also gets its id as
 * vid.
 */
import type { UploadResult } from '../../src/core/uploads.dto'
import { attachmentUrl } from '../base/addresses'
import type { Routes } from '../routing'
import { Refusal, success, text } from '../routing'
import { saveUpload } from '../site/saveUpload'

export const routes: Routes = {
  async 'attach/upload'(call) {
    // A missing type counts as an image. Without a session the upload passes only if it is an
    // image and resfrom is "member-avatar"; both conditions must hold.
    const kind = text(call.params.type) || 'image'
    // The registration form uploads a portrait before the member exists.
    if (!call.member && (kind !== 'image' || call.params.resfrom !== 'member-avatar'))
      throw new Refusal('请先登录', { redirect: 'login' })
    const { id, path } = await saveUpload(call, kind)
    return success({ path, url: attachmentUrl(path), ...(kind === 'video' && { vid: id }) } satisfies UploadResult)
  },
}
