import { computed, ref } from 'vue'
import { core } from '@/core'
import type { Broadcast } from '@/utils/requests/sendToAll'
import { usePictures } from '@/components/forms/PictureGrid/usePictures'

export const longestText = 1000

/** What is written to many at once. */
export function useBroadcastMessage() {
  const text = ref('')
  const pictures = usePictures({ most: 1, upload: (file, options) => core.upload(file, { ...options, fields: { resfrom: 'broadcast' } }) })

  /** Nothing while it is empty, or its picture is still on the way. */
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
