import { reactive } from 'vue'
import { core } from '@/core'
import type { Picture } from '@/core/uploads'

/** Front and back of the document, and the member holding it. */
export const photoKeys = ['idcardz', 'idcardf', 'idcards'] as const
export type PhotoKey = typeof photoKeys[number]

/** What a photo of the document says, or why it says nothing. */
interface Recognised {
  type: string
  message: string | { name: string, idcard: string }
}

/** Who the member says to be. */
export function useIdentity({ recognises = (): boolean => true } = {}) {
  const form = reactive({ name: '', idcard: '' })
  const photos = reactive<Partial<Record<PhotoKey, Picture>>>({})

  /** A new front of the document also fills in what it says. */
  function setPhoto(key: PhotoKey, photo: Picture | undefined) {
    photos[key] = photo
    if (photo && key === 'idcardz' && recognises())
      void recognise(photo.path)
  }

  /** A photo that can't be read leaves the typing to the member. */
  async function recognise(path: string) {
    const reply = await core.get<Recognised>('authentication/ocr', { path }, { quiet: true }).catch(() => undefined)
    if (reply?.type === 'success' && typeof reply.message === 'object' && photos.idcardz?.path === path)
      Object.assign(form, { name: reply.message.name, idcard: reply.message.idcard })
  }

  /** as the server takes it */
  const filled = () => ({
    ...form,
    idcardz: photos.idcardz?.path ?? '',
    idcardf: photos.idcardf?.path ?? '',
    idcards: photos.idcards?.path ?? '',
  })

  return { form, photos, setPhoto, filled }
}

export type Identity = ReturnType<typeof useIdentity>
