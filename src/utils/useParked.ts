import { computed, ref, type Ref, watch } from 'vue'
import { storage } from '@/platform/storage'
import { useDragged } from './useDragged'

interface Options {
  /** where the phone keeps the place */
  key: () => string
  /** what the two distances are called there, from the left and from the top */
  names?: readonly [left: string, top: string]
}

/**
 * For a button that lies over its page: it stays where the member has put it, also the next time, and within the page
 * when that gets smaller. Its style sets `--size`, and `--top` where something at the page's top would hide it.
 */
export function useParked(button: Readonly<Ref<HTMLElement | null>>, { key, names = ['left', 'top'] }: Options) {
  const { offset, start, move, end, wasDragged } = useDragged()
  /** px from the page's corner; nothing for the usual place */
  const place = ref<[left: number, top: number]>()

  watch(key, (name) => {
    const kept = storage.get<Record<string, unknown> | undefined>(name)
    const [left = -1, top = -1] = names.map(name => Number.parseInt(String(kept?.[name]), 10))
    place.value = left >= 0 && top >= 0 ? [left, top] : undefined
  }, { immediate: true })

  function drop() {
    end()
    if (!wasDragged() || !button.value)
      return
    const { offsetLeft, offsetTop } = button.value
    const [left, top] = place.value = [Math.round(offsetLeft + offset.x), Math.round(offsetTop + offset.y)]
    Object.assign(offset, { x: 0, y: 0 })
    storage.set(key(), { [names[0]]: left, [names[1]]: top })
  }

  const style = computed(() => ({
    transform: `translate(${offset.x}px, ${offset.y}px)`,
    ...place.value && { left: `min(${place.value[0]}px, 100% - var(--size))`, top: `clamp(var(--top, 0px), ${place.value[1]}px, 100% - var(--size))` },
  }))

  return { style, touches: { pointerdown: start, pointermove: move, pointerup: drop, pointercancel: drop }, wasDragged }
}
