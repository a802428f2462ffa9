import { watchEffect } from 'vue'
import { core } from '@/core'
import { createPlayer } from '@/platform/audio'
import { onUnload } from '@/platform/pages'

/** Plays the ring tone while `isRinging` returns true, until the page closes. */
export function useRingTone(isRinging: () => boolean) {
  const ring = createPlayer({ src: core.static('sounds/lingsheng.mp3'), loop: true })
  watchEffect(() => isRinging() ? ring.play() : ring.stop())
  onUnload(ring.stop)
}
