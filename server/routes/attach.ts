import type { UploadResult } from '../../src/core/uploads'
import type { Routes } from '../routing'
import { attachmentUrl } from '../addresses'
import { uploads } from '../data/uploads'
import { Refusal, success, text } from '../routing'
import { isUploadedPicture, keepUpload } from '../uploads'

export const attachRoutes: Routes = {
  async 'attach/upload'({ params, member, data, server }) {
    const kind = text(params.type) || 'image'
    // Somebody who registers sends an avatar before there is a member.
    if (!member && kind !== 'image')
      throw new Refusal('请先登录', { redirect: 'login' })
    if (!(params.file instanceof File))
      throw new Refusal('请选择要上传的文件')
    const path = await keepUpload(server.uploads, params.file, kind)
    const poster = kind === 'video' && isUploadedPicture(server.uploads, text(params.poster)) ? text(params.poster) : ''
    const { id } = data.add(uploads, { path, poster, uid: member?.uid ?? 0 })
    return success({ path, url: attachmentUrl(path), ...(kind === 'video' && { vid: id }) } satisfies UploadResult)
  },
}
