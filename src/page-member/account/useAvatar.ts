/*
 * Saves an uploaded picture as the member's avatar and makes it known to the rest of the app. The
 * server gets the stored path, while the page, the event and `core.userinfo` get the address.
 * Nothing is announced if `save` fails.
 */
import { useChosenPicture } from '@/components/forms/ImageCrop/useChosenPicture'
import { core } from '@/core'
import type { UploadResult } from '@/core/uploads.dto'
import { emit } from '@/platform/events'
import type { Account } from './useAccount'

declare module '@/platform/events' {
  interface AppEvents {
    /** The member has a new avatar; `avatar` is its address. */
    ModifyAvatar: { uid: number, avatar: string }
  }
}

export function useAvatar({ record, save }: Account) {
  const { chosenPicture, choosePicture: ChooseAvatar } = useChosenPicture()

  async function saveAvatar({ path, url: avatar }: UploadResult) {
    const { userinfo } = record.value
    // Without the second argument, the page would show the path as the avatar.
    if (!await save({ avatar: path }, { userinfo: { ...userinfo, avatar } }))
      return
    emit('ModifyAvatar', { uid: userinfo.uid, avatar })
    core.userinfo = { ...core.userinfo, avatar }
    core.cacheclear()
  }

  return { chosenPicture, ChooseAvatar, saveAvatar }
}
