import { computed, ref } from 'vue'
import { showWhenLoaded } from '@/utils/media/brokenPictures'

/** For components that show something else in place of a broken picture. `fail` handles the picture's "error". */
export function useBrokenPicture(source: () => string | undefined) {
  const broken = ref<string>()
  const isBroken = computed(() => broken.value !== undefined && broken.value === source())

  function fail({ target }: Event) {
    const { src, parentElement } = target as HTMLImageElement
    const failed = broken.value = source()
    if (parentElement)
      showWhenLoaded(parentElement, src, { isWanted: () => broken.value === failed, show: () => broken.value = undefined })
  }

  return { isBroken, fail }
}
