import { computed, ref } from 'vue'
import { usePictures } from '@/components/forms/PictureGrid/usePictures'
import { core } from '@/core'
import type { Broadcast } from '@/utils/requests/sendToAll'

export const MAX_TEXT_LENGTH = 1000

/** The state of a message to many members. */
export function useBroadcastMessage() {
  const text = ref('')
  const pictures = usePictures({ most: 1, upload: (file, options) => core.upload(file, { ...options, fields: { resfrom: 'broadcast' } }) })

  /** undefined while the message is empty or its picture is being uploaded */
  const content = computed((): Broadcast | undefined => {
    const stored = pictures.stored.value
    const written = { text: text.value.trim(), picture: stored?.[0]?.path }
    return stored && (written.text || written.picture) ? written : undefined
  })

  function empty() {
    text.value = ''
    pictures.pictures.value.forEach(({ id }) => pictures.remove(id))
  }

  return { text, pictures, content, empty }
}

export type BroadcastMessage = ReturnType<typeof useBroadcastMessage>
