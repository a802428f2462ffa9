import { requestConfigurationEarly } from '@/core/earlyConfiguration'
import { openStorage } from '@/platform/storage'

// A small file of its own, which runs as soon as it is there: the rest of the app finds on their way what it needs first.
requestConfigurationEarly()

export const storageReady = openStorage()
