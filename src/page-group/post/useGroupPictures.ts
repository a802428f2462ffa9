import { computed, ref } from 'vue'
import { useChosenPicture } from '@/components/ImageCrop/useChosenPicture'
import { core } from '@/core'
import type { GroupSettings, GroupSettingsReply } from '@/core/groups/settings'
import type { UploadResult } from '@/core/uploads'
import { chooseImages } from '@/platform/media'
import { showActionSheet } from '@/platform/ui'

/** The group's picture and the one beside its notice: the form holds where they are stored, the page shows their addresses. */
export function useGroupPictures(postdata: GroupSettings) {
  const pic = ref('')
  const description_img_url = ref('')
  const originalDescriptionImg = ref('')
  const descImgChange = computed(() => postdata.description_img !== originalDescriptionImg.value)
  const { chosenPicture, choosePicture: ChooseCover } = useChosenPicture()

  function start({ groupPic = '', description_img, group }: GroupSettingsReply) {
    pic.value = groupPic
    description_img_url.value = description_img || group.description_img || ''
    saved()
  }

  const saved = () => originalDescriptionImg.value = postdata.description_img

  function takeCover({ url, path }: UploadResult) {
    pic.value = url
    postdata.pic = path
  }

  async function ChooseDescriptionImg() {
    const [picture] = await chooseImages() ?? []
    if (!picture)
      return
    try {
      const { url, path } = await core.upload(picture.file, { fields: { resfrom: 'group' } })
      description_img_url.value = url
      postdata.description_img = path
    }
    finally {
      URL.revokeObjectURL(picture.path)
    }
  }

  function removeDescriptionImg() {
    description_img_url.value = ''
    postdata.description_img = ''
  }

  async function onDescriptionImgTap() {
    const actions = [() => core.viewImage(description_img_url.value), ChooseDescriptionImg, removeDescriptionImg]
    const index = description_img_url.value ? await showActionSheet(['预览大图', '更换图片', '删除图片']) : 1
    if (index !== undefined)
      await actions[index]?.()
  }

  return { pic, description_img_url, descImgChange, chosenPicture, start, saved, ChooseCover, takeCover, onDescriptionImgTap }
}
