import { reactive } from 'vue'
import { core } from '@/core'
import type { Picture } from '@/core/uploads'

/** Front and back of the document, and the member holding it. */
export const photoKeys = ['idcardz', 'idcardf', 'idcards'] as const
export type PhotoKey = typeof photoKeys[number]

/** The text on a photo of the document, or the reason why it couldn't be read. */
interface Recognised {
  type: string
  message: string | { name: string, idcard: string }
}

/** The identity that the member enters: name, number of the document and photos. */
export function useIdentity({ recognises = (): boolean => true } = {}) {
  const form = reactive({ name: '', idcard: '' })
  const photos = reactive<Partial<Record<PhotoKey, Picture>>>({})

  /** A new photo of the front also fills in name and number. */
  function setPhoto(key: PhotoKey, photo: Picture | undefined) {
    photos[key] = photo
    if (photo && key === 'idcardz' && recognises())
      void recognise(photo.path)
  }

  /** If the photo can't be read, the member has to enter the text. */
  async function recognise(path: string) {
    const reply = await core.get<Recognised>('authentication/ocr', { path }, { quiet: true }).catch(() => undefined)
    if (reply?.type === 'success' && typeof reply.message === 'object' && photos.idcardz?.path === path)
      Object.assign(form, { name: reply.message.name, idcard: reply.message.idcard })
  }

  /** the fields for the server */
  const filled = () => ({
    ...form,
    idcardz: photos.idcardz?.path ?? '',
    idcardf: photos.idcardf?.path ?? '',
    idcards: photos.idcards?.path ?? '',
  })

  return { form, photos, setPhoto, filled }
}

export type Identity = ReturnType<typeof useIdentity>
