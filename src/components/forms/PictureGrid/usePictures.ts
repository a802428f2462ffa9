import { computed, shallowRef } from 'vue'
import { type Send, storedUpload, type Upload, useUploads } from '@/composables/useUploads'
import { core } from '@/core'
import type { UploadResult } from '@/core/uploads.dto'
import { chooseImages, type ChosenFile } from '@/platform/media'

interface PicturesOptions {
  most?: number
  upload?: Send
}

/** Pictures that are uploaded as soon as they are chosen. They keep the order in which they were added. */
export function usePictures({ most = 9, upload = core.upload }: PicturesOptions = {}) {
  const uploads = useUploads()
  const pictures = shallowRef<Upload[]>([])
  const room = computed(() => most - pictures.value.length)
  /** The uploaded pictures; undefined until all uploads are complete. */
  const stored = computed(() => {
    const all = pictures.value.flatMap(picture => picture.stored ?? [])
    return all.length === pictures.value.length ? all : undefined
  })

  function add(chosen: ChosenFile[]) {
    pictures.value = [...pictures.value, ...chosen.slice(0, room.value).map(file => uploads.add(file, upload))]
  }

  /** Starts with pictures that are stored on the server already. */
  function start(known: UploadResult[]) {
    pictures.value = known.map(storedUpload)
  }

  async function choose() {
    const chosen = await chooseImages({ count: room.value })
    if (chosen)
      add(chosen)
  }

  const find = (id: number) => pictures.value.find(picture => picture.id === id)

  function retry(id: number) {
    const picture = find(id)
    if (picture)
      uploads.retry(picture)
  }

  function remove(id: number) {
    uploads.drop(find(id))
    pictures.value = pictures.value.filter(picture => picture.id !== id)
  }

  return { pictures, room, stored, start, add, choose, retry, remove }
}

export type Pictures = ReturnType<typeof usePictures>
