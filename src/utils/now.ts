import { ref } from 'vue'

/** The time of the last minute, for texts that may not stand there for hours. */
export const now = ref(Date.now())
setInterval(() => now.value = Date.now(), 60_000)
