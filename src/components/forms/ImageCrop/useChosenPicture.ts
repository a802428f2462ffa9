import { onScopeDispose, ref } from 'vue'
import { chooseImages } from '@/platform/media'

/** Lets the member choose a picture for `ImageCrop`, which opens when `chosenPicture` changes. */
export function useChosenPicture() {
  const chosenPicture = ref('')
  const release = () => URL.revokeObjectURL(chosenPicture.value)

  async function choosePicture() {
    const [picture] = await chooseImages() ?? []
    if (!picture)
      return
    release()
    chosenPicture.value = picture.path
  }

  onScopeDispose(release)
  return { chosenPicture, choosePicture }
}
