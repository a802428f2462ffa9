import { createPinia, setActivePinia } from 'pinia'

export const pinia = createPinia()

// The core uses the stores before the app is mounted and outside of its components.
setActivePinia(pinia)
