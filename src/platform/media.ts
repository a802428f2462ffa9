import { compressPicture } from './pictures'
import { showToast } from './ui'

export interface ChosenFile {
  /** a blob address: it uploads, and pictures and canvases show it */
  path: string
  file: File
}

interface ChooseOptions {
  /** how many at most */
  count?: number
}

interface ChoosePictureOptions extends ChooseOptions {
  /** opens the camera instead of the album, where there is one */
  camera?: boolean
  /** scales large pictures down to the resolution of phone screens */
  compressed?: boolean
}

/** Opens the phone's picture chooser; undefined when the member cancels. */
export async function chooseImages({ count = 1, camera, compressed }: ChoosePictureOptions = {}): Promise<ChosenFile[] | undefined> {
  const files = await pick('image/*', count, camera)
  return (compressed ? files && await Promise.all(files.map(file => compressPicture(file))) : files)?.map(chosen)
}

export async function chooseVideo({ camera }: { camera?: boolean } = {}): Promise<ChosenFile | undefined> {
  return (await pick('video/*', 1, camera))?.map(chosen)[0]
}

/** Any files, or those with the given endings, such as ".pdf". */
export async function chooseFiles({ count = 1, endings = [] }: ChooseOptions & { endings?: string[] } = {}): Promise<ChosenFile[] | undefined> {
  return (await pick(endings.join(), count))?.map(chosen)
}

export function chosen(file: File): ChosenFile {
  return { path: URL.createObjectURL(file), file }
}

function pick(accept: string, count: number, camera = false): Promise<File[] | undefined> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  input.multiple = count > 1 && !camera
  if (camera)
    input.setAttribute('capture', 'environment')
  // Some browsers lose the choice of an input that isn't in the document.
  input.hidden = true
  document.body.append(input)

  return new Promise<File[] | undefined>((resolve) => {
    input.onchange = () => {
      const files = [...input.files ?? []]
      if (files.length > count)
        showToast({ text: `最多选择${count}个，已保留前${count}个` })
      resolve(files.length ? files.slice(0, count) : undefined)
    }
    input.oncancel = () => resolve(undefined)
    input.click()
  }).finally(() => input.remove())
}
