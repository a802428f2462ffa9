import { reactive } from 'vue'
import { core } from '@/core'
import { isRecord } from '@/core/records'
import { chooseImages } from '@/platform/media'

/** Front and back of the document, and the member holding it. */
export const photoKeys = ['idcardz', 'idcardf', 'idcards'] as const
export type PhotoKey = typeof photoKeys[number]

/** Who the member says to be. The photos are paths on the server; `thumbs` holds where they can be seen. */
export function useIdentity({ recognises = (): boolean => true } = {}) {
  const form = reactive({ name: '', idcard: '', idcardz: '', idcardf: '', idcards: '' })
  const thumbs = reactive({ idcardz: '', idcardf: '', idcards: '' })

  async function addPhoto(key: PhotoKey) {
    const [photo] = await chooseImages() ?? []
    if (!photo)
      return
    URL.revokeObjectURL(photo.path)
    const { path, url } = await core.upload(photo.file, { fields: { resfrom: 'realname' } })
    form[key] = path
    thumbs[key] = url
    if (key === 'idcardz' && recognises())
      await recognise(path)
  }

  /** A photo that can't be read leaves the typing to the member. */
  async function recognise(path: string) {
    const reply = await core.get('authentication/ocr', { path }, { quiet: true }).catch(() => undefined)
    if (core.isSuccess(reply) && isRecord(reply.message) && form.idcardz === path) {
      form.name = String(reply.message.name ?? '')
      form.idcard = String(reply.message.idcard ?? '')
    }
  }

  function dropPhoto(key: PhotoKey) {
    form[key] = ''
    thumbs[key] = ''
  }

  async function removePhoto(key: PhotoKey) {
    if (await core.confirm('删除后不可恢复', '删除图片'))
      dropPhoto(key)
  }

  return { form, thumbs, addPhoto, dropPhoto, removePhoto }
}

export type Identity = ReturnType<typeof useIdentity>
