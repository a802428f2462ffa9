/*
 * Keeps the shown picture URLs in step with the server paths in `postdata`. `start` takes over a
 * loaded group, picking or removing a picture changes path and URL together, and `saved` makes the
 * current notice picture the one that `descImgChange` compares with.
 */
import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { GroupSettings, GroupSettingsReply } from '@/core/groups/groups.dto'
import type { Picture } from '@/core/uploads'
import { showActionSheet } from '@/platform/ui'
import { pickPicture } from '@/utils/media/pickPicture'

/** The group's picture and the picture of its notice. `postdata` holds their paths on the server, the page shows their URLs. */
export function useGroupPictures(postdata: GroupSettings) {
  const cover = shallowRef<Picture>()
  const description_img_url = ref('')
  const originalDescriptionImg = ref('')
  const descImgChange = computed(() => postdata.description_img !== originalDescriptionImg.value)

  function start({ groupPic = '', description_img, group }: GroupSettingsReply) {
    // Reads the path from `postdata`, which must therefore be filled from the group before `start`
    // is called.
    cover.value = groupPic ? { path: postdata.pic, url: groupPic } : undefined
    description_img_url.value = description_img || group.description_img || ''
    saved()
  }

  const saved = () => originalDescriptionImg.value = postdata.description_img

  function setCover(picture: Picture | undefined) {
    cover.value = picture
    postdata.pic = picture?.path ?? ''
  }

  async function ChooseDescriptionImg() {
    const picture = await pickPicture('group')
    // Without a picked picture the present one stays.
    if (!picture)
      return
    description_img_url.value = picture.url
    postdata.description_img = picture.path
  }

  function removeDescriptionImg() {
    description_img_url.value = ''
    postdata.description_img = ''
  }

  async function onDescriptionImgTap() {
    const actions = [() => core.viewImage(description_img_url.value), ChooseDescriptionImg, removeDescriptionImg]
    // The labels are in the order of `actions`. Without a picture there is nothing to view or
    // delete, so index 1 opens the picker directly.
    const index = description_img_url.value ? await showActionSheet(['预览大图', '更换图片', '删除图片']) : 1
    // Compared with undefined because index 0, the preview, is a valid choice.
    if (index !== undefined)
      await actions[index]?.()
  }

  return { cover, description_img_url, descImgChange, start, saved, setCover, onDescriptionImgTap }
}
