import { requestConfigurationEarly } from '@/core/earlyConfiguration'
import { openStorage } from '@/platform/storage'

// A small chunk that runs before the rest of the app has loaded. It starts loading the configuration and the storage
// early.
requestConfigurationEarly()

export const storageReady = openStorage()
