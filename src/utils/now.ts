import { ref } from 'vue'

/** The current time, updated every minute, for relative times that stay on the screen. */
export const now = ref(Date.now())
setInterval(() => now.value = Date.now(), 60_000)
