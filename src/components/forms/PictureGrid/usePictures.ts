import { computed, shallowRef } from 'vue'
import { core } from '@/core'
import type { UploadResult } from '@/core/uploads.dto'
import { chooseImages, type ChosenFile } from '@/platform/media'
import { type Send, storedUpload, type Upload, useUploads } from '@/composables/useUploads'

interface PicturesOptions {
  most?: number
  upload?: Send
}

/** Pictures that go to the server as soon as they are chosen. They stay in the order in which they were added. */
export function usePictures({ most = 9, upload = core.upload }: PicturesOptions = {}) {
  const uploads = useUploads()
  const pictures = shallowRef<Upload[]>([])
  const room = computed(() => most - pictures.value.length)
  /** What the server keeps; undefined until every picture has arrived. */
  const stored = computed(() => {
    const all = pictures.value.flatMap(picture => picture.stored ?? [])
    return all.length === pictures.value.length ? all : undefined
  })

  function add(chosen: ChosenFile[]) {
    pictures.value = [...pictures.value, ...chosen.slice(0, room.value).map(file => uploads.add(file, upload))]
  }

  /** Shows what the server keeps already. */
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
