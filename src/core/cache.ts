import { storage } from '@/platform/storage'
import { siteConfig } from '@/siteConfig'
import { state } from './state'

/** Installations share a device's storage, so each has its own keys. */
export function cacheKey(key: string): string {
  return `${key}_${siteConfig.uniacid}`
}

/** The cache key of a reply that differs between visitors and members: signing out clears the storage, signing in doesn't. */
export const viewerKey = (key: string) => state.userinfo.uid ? key : `${key}_visitor`

export async function cacheread<T>(key: string): Promise<T | undefined> {
  return storage.get<T>(cacheKey(key))
}

/** The fallback also stands in for 0, false, an empty text and an empty list. */
export function cachereadsync<T>(key: string): T | null
export function cachereadsync<T>(key: string, fallback: T): T
export function cachereadsync<T>(key: string, fallback: T | null = null): T | null {
  const value = storage.get<T>(cacheKey(key))
  return !value || (Array.isArray(value) && !value.length) ? fallback : value
}

/** True once the value is on disk. */
export async function cacheset(key: string, value: unknown): Promise<boolean> {
  try {
    await storage.save(cacheKey(key), value)
    return true
  }
  catch (error) {
    console.error('写入缓存失败：', error)
    return false
  }
}

export function cachesetsync(key: string, value: unknown): boolean {
  try {
    storage.set(cacheKey(key), value)
    return true
  }
  catch (error) {
    console.error('同步写入缓存失败：', error)
    return false
  }
}

export function cacheremove(key: string): void {
  storage.remove(cacheKey(key))
}
