import { createPinia, setActivePinia } from 'pinia'

export const pinia = createPinia()

// The core uses the stores before the app is mounted and outside components.
setActivePinia(pinia)
